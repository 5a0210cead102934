import { showFailToast, showSuccessToast, showToast } from "vant";
import { onMounted, onUnmounted, type Ref, readonly, ref } from "vue";
import { useTimers } from "../../ui/useTimers.ts";
import { listen } from "../host/answers.ts";
import { postAN } from "../host/postAN.ts";
import { t } from "../texts.ts";
import { parseCommand } from "./command.ts";

/**
 * Sends a query and gives the fields of the reply that repeats its command. `names` are the reply's names where they
 * differ from the query's.
 */
export type Request = (query: string, names?: string[]) => Promise<string[]>;

/** Queries, each with the time in ms after which it is sent. */
export type Queries = [command: string, atMs: number][];

/** The settings of one press, each at once or after its time in ms. */
export type Settings = (string | [command: string, atMs: number])[];

interface Options {
  /** The queries of the page, sent when it opens and again on Query. */
  queries?: (isOpening: boolean) => Queries;
  /** For a page that reads one answer after the other, in place of `queries`. */
  read?: (request: Request, isOpening: boolean) => Promise<void>;
  /** How often `request` asks anew, every two seconds, before it gives up; without it, it asks once. */
  resends?: number;
  /** Query asks anew without a toast. */
  quietSearch?: boolean;
  /** In place of the toast's text that tells of a missing reply. */
  silenceText?: string;
  /**
   * What the page takes, by command name. Nothing else may reach its form: Save would write it into the recorder.
   * A handler returns false for a reply that it can't use, which is told like a missing one.
   */
  replies?: Record<string, (fields: string[], text: string) => unknown>;
  /** The replies that some firmware never gives: when they stay out, nothing is told. */
  optional?: string[];
  /** Takes all other replies, for a page that knows one by a mark in it or only shows what comes. */
  rest?: (text: string) => void;
  /** The settings of a Save. Null: nothing was read yet or the form is wrong. An empty list: say nothing. */
  save?: () => Settings | null;
  /** Runs when the recorder took all settings of a Save. */
  saved?: () => void;
  /** In place of the toasts that tell how a setting ended. */
  onStatus?: (ok: boolean, code?: number) => void;
}

export interface DevicePage {
  /** The bar's Query. */
  search(): void;
  /** The bar's Save. */
  submit(): void;
  send(query: string): void;
  sendAll(queries: Queries): void;
  /** Sends settings outside of a Save; their results are told the same way. `taken` runs when the recorder took all. */
  change(settings: Settings | null, taken?: () => void): void;
  /** Timers that end with the page; `every` gives the function that ends it earlier. */
  later(ms: number, run: () => void): () => void;
  every(ms: number, run: () => void): () => void;
  /** A pause in `read`; it never ends once the page is left. */
  wait(ms: number): Promise<void>;
  /** The recorder left a query unanswered, or its reply was of no use. */
  isSilent: Readonly<Ref<boolean>>;
  /** All replies should have come by now: a page that still lacks its values stops waiting for them. */
  isOverdue: Readonly<Ref<boolean>>;
}

/** How long the recorder may take to answer before the page says that it doesn't. */
const patience = 10_000;
/** A step of a chain is asked for anew in this rhythm. */
const repeatTime = 2000;

/** The handler of a reply that `read` makes a record of. Where it makes none, the reply is of no use and the old stays. */
export const readInto =
  <Value>(target: Ref<Value | undefined>, read: (fields: string[]) => Value | null | undefined) =>
  (fields: string[]) => {
    const value = read(fields);
    if (value === undefined || value === null) return false;
    target.value = value;
  };

/** The toast that tells how a setting ended. */
export function tellResult(ok: boolean) {
  if (ok) showSuccessToast(t("toast[1]"));
  else showFailToast(t("toast[2]"));
}

/** The talk of one page with the recorder. A page may hold others that have a talk of their own. */
export function useDevicePage(options: Options): DevicePage {
  const { queries, read, resends = 0, silenceText, replies = {}, optional = [], rest, save, onStatus } = options;
  const { later, every } = useTimers();
  const at = (ms: number, run: () => void) => (ms === 0 ? run() : later(ms, run));

  const isSilent = ref(false);
  function tellSilence() {
    isSilent.value = true;
    showFailToast(silenceText ?? t("wifi.searchError"));
  }

  const isOverdue = ref(false);
  /** The queries since the last Query. One that is repeated wins no more time, or a page that polls would wait for ever. */
  const asked = new Set<string>();
  let stopOverdue = () => {};
  function expectReply(query: string) {
    isSilent.value = false;
    if (asked.has(query)) return;
    asked.add(query);
    isOverdue.value = false;
    stopOverdue();
    stopOverdue = later(patience, () => {
      isOverdue.value = true;
    });
  }

  /** What ends the wait for a reply, by command name. */
  const unanswered = new Map<string, () => void>();

  function send(query: string) {
    expectReply(query);
    awaitReply(parseCommand(query).name);
    postAN.ANSend(query);
  }

  function sendAll(timed: Queries) {
    for (const [query, atMs] of timed) at(atMs, () => send(query));
  }

  function awaitReply(name: string) {
    if (!Object.hasOwn(replies, name) || optional.includes(name) || unanswered.has(name)) return;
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
      expectReply(query);
      let repeats = 0;
      const stop = every(resends ? repeatTime : patience, () => {
        repeats++;
        if (repeats <= resends) return postAN.ANSend(query);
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
    const take = Object.hasOwn(replies, name) && replies[name];
    if (!take) return rest?.(text);
    isSilent.value = false;
    unanswered.get(name)?.();
    unanswered.delete(name);
    if (take(fields, text) === false) tellSilence();
  }

  function ask(isOpening: boolean) {
    awaited?.stop();
    asked.clear();
    expectReply("");
    read?.(request, isOpening);
    sendAll(queries?.(isOpening) ?? []);
  }

  const tell: NonNullable<Options["onStatus"]> = onStatus ?? tellResult;
  /** The settings that were sent last, until all their results have come. */
  let sent: { open: number; hasFailed: boolean; stopWaiting(): void; taken?(): void } | undefined;

  function change(settings: Settings | null, taken?: () => void) {
    if (!settings) return showFailToast(t("toast[2]"));
    if (settings.length === 0) return;
    sent?.stopWaiting();
    const timed = settings.map((entry): [string, number] => (typeof entry === "string" ? [entry, 0] : entry));
    const stopWaiting = later(patience + Math.max(...timed.map(([, atMs]) => atMs)), () => {
      sent = undefined;
      tell(false);
    });
    sent = { open: settings.length, hasFailed: false, stopWaiting, taken };
    for (const [command, atMs] of timed) at(atMs, () => postAN.ANsendSetting(command));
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
  onUnmounted(() => leave());

  return {
    search() {
      if (!options.quietSearch) showToast(t("toast[0]"));
      ask(false);
    },
    submit() {
      if (save) change(save(), options.saved);
    },
    send,
    sendAll,
    change,
    later,
    every,
    wait: (ms) => new Promise((resolve) => later(ms, resolve)),
    isSilent: readonly(isSilent),
    isOverdue: readonly(isOverdue),
  };
}
