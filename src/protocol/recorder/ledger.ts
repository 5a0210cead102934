import { commandName } from "./commandName.ts";
import { inFull, repeats } from "./repeats.ts";

/** Longer than any page waits for an answer, in ms. */
const PATIENCE = 15_000;

interface Debt<Asker> {
  text: string;
  /** Who waits for the answer; nobody once the asker has gone. */
  asker?: Asker;
  sentAt: number;
  /** Nobody counts on its answer any more, but it may still come: late, or out of turn. */
  isPassed?: boolean;
  /** Asks what its asker has asked before, in case that was left out. */
  isRepeat?: boolean;
}

/**
 * What a connection still owes: the questions and the settings without an answer, the oldest first. Answers carry no
 * number but come in order, and recorders leave questions out.
 */
export class Ledger<Asker, Sender = Asker> {
  private questions: Debt<Asker>[] = [];
  private settings: Debt<Sender>[] = [];

  /** Gives whether it still waits for its answer. */
  query(text: string, asker?: Asker, isRepeat = false): () => boolean {
    const question = { text, asker, sentAt: performance.now(), isRepeat };
    // This one switches reports on and off, which come whenever something changes.
    if (!commandName(text).endsWith("IOSTATE")) this.questions.push(question);
    return () => this.questions.includes(question);
  }

  set(text: string, asker?: Sender) {
    this.settings.push({ text, asker, sentAt: performance.now() });
  }

  /**
   * Takes a reply, and gives those who have asked this very question: none when they have gone. Undefined for a report,
   * which nobody has asked for.
   */
  reply(given: string): Asker[] | undefined {
    const text = inFull(given);
    this.questions = this.questions.filter(isDue);
    const named = this.questions
      .filter((asked) => commandName(asked.text) === commandName(text))
      .sort((one, other) => Number(one.isPassed ?? false) - Number(other.isPassed ?? false));
    // Where the reply repeats the fields of one question, it answers that one.
    const question = named.find((asked) => repeats(text, asked.text)) ?? named[0];
    if (!question) return;
    const place = this.questions.indexOf(question);
    // Those before it were left out.
    for (const passed of this.questions.slice(0, place)) passed.isPassed = true;
    this.questions.splice(place, 1);
    const same = named.filter((asked) => asked.text === question.text);
    const askers = same.flatMap(({ asker }) => asker ?? []);
    // A second answer would undo what the user has changed since the first.
    for (const asked of same) if (asked.isRepeat) Object.assign(asked, { asker: undefined, isPassed: true });
    return askers;
  }

  /** Takes a result, and gives the setting that it belongs to. */
  result(): Debt<Sender> | undefined {
    this.settings = this.settings.filter(isDue);
    const place = this.settings.findIndex(({ isPassed }) => !isPassed);
    return this.settings.splice(Math.max(place, 0), 1)[0];
  }

  /** The sender has given up on its results, or has learnt in another way what they are. */
  pass(sender: Sender) {
    for (const debt of this.settings) if (debt.asker === sender) debt.isPassed = true;
  }

  /** The asker has gone. Its questions stay, as their answers may still come and are for nobody else. */
  leave(asker: Asker | Sender) {
    const debts: Debt<unknown>[] = [...this.questions, ...this.settings];
    for (const debt of debts) if (debt.asker === asker) debt.asker = undefined;
  }

  /** Whether anything may still come. */
  owes = () => [...this.questions, ...this.settings].some(isDue);

  /** The connection has ended. Gives those whose settings will never have a result, each for every one. */
  end(): Sender[] {
    const lost = this.settings.flatMap(({ asker }) => asker ?? []);
    this.questions = [];
    this.settings = [];
    return lost;
  }
}

const isDue = ({ sentAt }: Debt<unknown>) => sentAt > performance.now() - PATIENCE;
