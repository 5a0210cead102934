import { showFailToast, showSuccessToast, showToast } from "vant";
import { onMounted, onUnmounted, type Ref, readonly, ref } from "vue";
import { listen } from "../host/answers.ts";
import { postAN } from "../host/postAN.ts";
import { t } from "../texts.ts";
import { parseCommand } from "./command.ts";

/**
 * Sends a query and gives the fields of the reply that repeats its command. `names` are the reply's names where they
 * differ from the query's.
 */
export type Request = (query: string, names?: string[]) => Promise<string[]>;

interface Options {
  /** The queries of the page, sent when it opens and again on Query, each after its time in ms. */
  queries?: (isOpening: boolean) => [command: string, atMs: number][];
  /** For a page that reads one answer after the other, in place of `queries`. */
  read?: (request: Request) => Promise<void>;
  /** What the page takes, by command name. Nothing else may reach its form: Save would write it into the recorder. */
  replies?: Record<string, (fields: string[], text: string) => void>;
  /** Takes all other replies, for a page that only shows what comes. */
  rest?: (text: string) => void;
  /** The settings of a Save. Null: nothing was read yet or the form is wrong. An empty list: say nothing. */
  save?: () => string[] | null;
  /** In place of the toasts that tell how a setting ended. */
  onStatus?: (ok: boolean, code?: number) => void;
}

export interface DevicePage {
  /** The bar's Query. */
  search(): void;
  /** The bar's Save. */
  submit(): void;
  send(query: string): void;
  /** Sends settings outside of a Save; their results are told the same way. `taken` runs when the recorder took all. */
  change(settings: string[] | null, taken?: () => void): void;
  /** Timers that end with the page; `every` gives the function that ends it earlier. */
  later(ms: number, run: () => void): () => void;
  every(ms: number, run: () => void): () => void;
  /** The recorder left a query unanswered. */
  isSilent: Readonly<Ref<boolean>>;
}

/** How long the recorder may take to answer before the page says that it doesn't. */
const patience = 10_000;
/** A step of a chain is asked for anew in this rhythm, three times. */
const repeatTime = 2000;

/** The talk of one page with the recorder. A page may hold others that have a talk of their own. */
export function useDevicePage({ queries, read, replies = {}, rest, save, onStatus }: Options): DevicePage {
  const timers = new Set<ReturnType<typeof setTimeout>>();
  const keep = (timer: ReturnType<typeof setTimeout>) => {
    timers.add(timer);
    return () => {
      clearTimeout(timer);
      timers.delete(timer);
    };
  };
  const later = (ms: number, run: () => void) => keep(setTimeout(run, ms));
  const every = (ms: number, run: () => void) => keep(setInterval(run, ms));

  const isSilent = ref(false);
  function tellSilence() {
    isSilent.value = true;
    showFailToast(t("wifi.searchError"));
  }

  /** What ends the wait for a reply, by command name. */
  const unanswered = new Map<string, () => void>();

  function send(query: string) {
    isSilent.value = false;
    postAN.ANSend(query);
    const { name } = parseCommand(query);
    if (!replies[name] || unanswered.has(name)) return;
    const giveUp = () => {
      for (const stop of unanswered.values()) stop();
      unanswered.clear();
      tellSilence();
    };
    unanswered.set(name, later(patience, giveUp));
  }

  /** The one reply that a chain waits for. It may still come after the page has told of the silence. */
  let awaited: { names: string[]; take(fields: string[]): void; stop(): void } | undefined;

  const request: Request = (query, names = [parseCommand(query).name]) =>
    new Promise((take) => {
      isSilent.value = false;
      let repeats = 0;
      const stop = every(repeatTime, () => {
        repeats++;
        if (repeats <= 3) return postAN.ANSend(query);
        stop();
        tellSilence();
      });
      awaited = { names, take, stop };
      postAN.ANSend(query);
    });

  function reply(text: string) {
    const { name, fields } = parseCommand(text);
    if (awaited?.names.includes(name)) {
      const { take, stop } = awaited;
      awaited = undefined;
      isSilent.value = false;
      stop();
      return take(fields);
    }
    const take = replies[name];
    if (!take) return rest?.(text);
    isSilent.value = false;
    unanswered.get(name)?.();
    unanswered.delete(name);
    take(fields, text);
  }

  function ask(isOpening: boolean) {
    awaited?.stop();
    read?.(request);
    for (const [command, atMs] of queries?.(isOpening) ?? []) {
      if (atMs === 0) send(command);
      else later(atMs, () => send(command));
    }
  }

  const tell = onStatus ?? ((ok) => (ok ? showSuccessToast(t("toast[1]")) : showFailToast(t("toast[2]"))));
  /** The settings that were sent last, until all their results have come. */
  let sent: { open: number; hasFailed: boolean; stopWaiting(): void; taken?(): void } | undefined;

  function change(settings: string[] | null, taken?: () => void) {
    if (!settings) return showFailToast(t("toast[2]"));
    if (settings.length === 0) return;
    sent?.stopWaiting();
    const stopWaiting = later(patience, () => {
      sent = undefined;
      tell(false);
    });
    sent = { open: settings.length, hasFailed: false, stopWaiting, taken };
    for (const text of settings) postAN.ANsendSetting(text);
  }

  function result(ok: boolean, code?: number) {
    if (!sent) return tell(ok, code);
    const { open, hasFailed, stopWaiting, taken } = sent;
    const isLast = open === 1;
    sent = isLast ? undefined : { ...sent, open: open - 1, hasFailed: hasFailed || !ok };
    if (isLast) stopWaiting();
    // A failure is told at once and once, a success by the last result.
    if (hasFailed || (ok && !isLast)) return;
    tell(ok, code);
    if (ok) taken?.();
  }

  let leave = () => {};
  onMounted(() => {
    leave = listen({ reply, result, awaitsResult: () => sent !== undefined });
    ask(true);
  });
  onUnmounted(() => {
    leave();
    for (const timer of timers) clearTimeout(timer);
  });

  return {
    search() {
      showToast(t("toast[0]"));
      ask(false);
    },
    submit() {
      if (save) change(save());
    },
    send,
    change,
    later,
    every,
    isSilent: readonly(isSilent),
  };
}
