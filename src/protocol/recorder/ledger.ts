import { commandName } from "./commandName.ts";
import { inFull, repeats } from "./repeats.ts";

/** How long a page waits for an answer or a result, in ms. All other waits for them follow from it. */
export const PATIENCE = 10_000;
/** After this time nothing comes any more. */
export const LATEST = 1.5 * PATIENCE;
/** How long an answer may still come after that of a later question. */
const OUT_OF_TURN = 4000;

/** In place of the number of a failure, for a setting whose result was lost with its connection. */
export const LOST = -1;

/** How a question is asked; settings have neither. */
export interface Kind {
  /** It changes nothing, so it may be asked again. Who only passes questions on can't tell, and says so of all. */
  reads?: boolean;
  /** Asks what its asker has asked before, in case that was left out. */
  isRepeat?: boolean;
}

interface Debt<Asker> extends Kind {
  text: string;
  /** Who waits for the answer; nobody once the asker needs it no more. */
  asker?: Asker;
  sentAt: number;
  /** Something may have changed since: it doesn't tell how things are now. */
  isOutdated?: boolean;
  /** From when on it counts as left out: an answer is rather for another one. */
  leftOutAt: number;
}

/**
 * What a connection still owes: the questions and the settings without an answer, the oldest first. Answers carry no
 * number: as a rule they come in order, but recorders leave questions out.
 */
export class Ledger<Asker, Sender = Asker> {
  private questions: Debt<Asker>[] = [];
  private settings: Debt<Sender>[] = [];

  /** Gives whether its asker still waits for the answer. */
  query(text: string, asker?: Asker, kind: Kind = {}): () => boolean {
    const question = { ...debt(text, asker), ...kind };
    // This one switches reports on and off, which come whenever something changes.
    if (commandName(text).endsWith("IOSTATE")) return () => false;
    if (!kind.reads) this.outdate();
    this.questions.push(question);
    return () => question.asker !== undefined;
  }

  set(text: string, asker?: Sender) {
    this.outdate();
    this.settings.push(debt(text, asker));
  }

  private outdate() {
    for (const asked of this.questions) asked.isOutdated = true;
  }

  /** Takes a reply, and gives who hears it. Undefined for a report, which nobody has asked for. */
  reply(given: string): Asker[] | undefined {
    const text = inFull(given);
    const now = performance.now();
    this.questions = this.questions.filter(isDue);

    // Which question it answers: a page asks for all its cameras at once, and most recorders repeat the camera's number.
    const named = this.questions.filter((asked) => commandName(asked.text) === commandName(text));
    const repeated = oldest(named.filter((asked) => repeats(text, asked.text)));
    const question = repeated ?? oldest(named);
    if (!question) return;

    // What it passes over: the recorder has left that out, or is so slow with it that its answer comes after this one.
    const until = this.questions.slice(0, this.questions.indexOf(question) + 1);
    for (const asked of until) if (!isPassed(asked)) asked.leftOutAt = now + OUT_OF_TURN;

    // Whether it may be another one's: who turns from one sensor to the next would see the settings of the first. So
    // nobody hears it, and who still waits asks again. The question stays behind the others, as its own may still come.
    const isRival = (other: Debt<Asker>) =>
      other.leftOutAt > now && !isSame(other, question) && (!question.asker || other.asker !== question.asker);
    if (!repeated && named.some(isRival)) {
      question.leftOutAt = now;
      return [];
    }

    // Who hears it: its asker. If he needs it no more, as after Query or when a page is left and opened again, the next
    // who reads the very same: not before an answer that he waits for longer, which would pass for left out, and not
    // after a change.
    this.questions = this.questions.filter((asked) => asked !== question);
    const same = named.filter((asked) => isSame(asked, question));
    const awaited = this.questions.filter((asked) => asked.asker && !isPassed(asked));
    const isFirst = (next: Debt<Asker>) => next === awaited.find(({ asker }) => asker === next.asker);
    const next = question.reads && !question.isOutdated ? same.find(isFirst) : undefined;
    const heard = question.asker ? question : next;
    if (!heard?.asker) return [];

    // What is settled with it: his repeats, and what was left out until then. Their answers may still come, but for
    // nobody, as the user has gone on.
    const { asker } = heard;
    const settled = same.filter((asked) => asked === heard || asked.isRepeat || until.includes(asked));
    for (const asked of settled) if (asked.asker === asker) asked.asker = undefined;
    return [asker];
  }

  /** Takes a result, and gives the setting that it belongs to. */
  result(): Debt<Sender> | undefined {
    this.settings = this.settings.filter(isDue);
    const setting = oldest(this.settings);
    this.settings = this.settings.filter((other) => other !== setting);
    return setting;
  }

  /** The sender has given up on its results, or has learnt in another way what they are. */
  giveUp(sender: Sender) {
    for (const setting of this.settings) if (setting.asker === sender) setting.leftOutAt = 0;
  }

  /** The asker has gone, or asks anew. Its questions stay, as their answers may still come. */
  leave(asker: Asker | Sender) {
    const debts: Debt<unknown>[] = [...this.questions, ...this.settings];
    for (const debt of debts) if (debt.asker === asker) debt.asker = undefined;
  }

  /** Whether anything may still come. */
  owes = () => [...this.questions, ...this.settings].some(isDue);

  /** What was read until then and is still waited for. */
  unanswered(until = performance.now()): [asker: Asker, text: string][] {
    const open = this.questions.filter((asked) => asked.reads && !asked.isRepeat && isDue(asked));
    return open.flatMap(({ asker, text, sentAt }) => (asker && sentAt <= until ? [[asker, text]] : []));
  }

  /** No answer comes to what was asked until then. */
  forget(until: number) {
    for (const asked of this.questions) if (asked.sentAt <= until) asked.asker = undefined;
    this.questions = this.questions.filter(({ sentAt }) => sentAt > until);
  }

  /** The connection has ended. Gives those whose settings will never have a result, each for every one. */
  end(): Sender[] {
    const lost = this.settings.filter(isDue).flatMap(({ asker }) => asker ?? []);
    this.questions = [];
    this.settings = [];
    return lost;
  }
}

const debt = <Asker>(text: string, asker?: Asker): Debt<Asker> => ({
  text,
  asker,
  sentAt: performance.now(),
  leftOutAt: Number.POSITIVE_INFINITY,
});
/** The one that the next answer is for: the oldest, those passed over last. */
const oldest = <Asker>(debts: Debt<Asker>[]) => debts.find((asked) => !isPassed(asked)) ?? debts[0];
/** "$X" and "$X," ask the same. */
const isSame = (one: Debt<unknown>, other: Debt<unknown>) =>
  one.text.replace(/,$/, "") === other.text.replace(/,$/, "");
/** Nobody counts on its answer any more: a later one came first, or its sender has given up. It may still come. */
const isPassed = ({ leftOutAt }: Debt<unknown>) => leftOutAt < Number.POSITIVE_INFINITY;
const isDue = ({ sentAt }: Debt<unknown>) => sentAt > performance.now() - LATEST;
