import { showFailToast, showSuccessToast, showToast } from "vant";
import { computed, onMounted, onUnmounted, type Ref, readonly, ref } from "vue";
import { type Kind, PATIENCE } from "../../protocol/recorder/ledger.ts";
import { useTimers } from "../../ui/useTimers.ts";
import {
  ask as askRecorder,
  forget,
  isListening,
  isUnanswered,
  listen,
  read as readRecorder,
} from "../host/answers.ts";
import { refusalText } from "../host/refusals.ts";
import { type Listener, sendSave, type Told } from "../host/saves.ts";
import { sinceAsked } from "../host/sinceAsked.ts";
import { t } from "../texts.ts";
import { parseCommand } from "./command.ts";
import { confirmed } from "./confirmed.ts";
import { watchDraft } from "./draft.ts";
import { replyWaits } from "./replyWaits.ts";

/**
 * Sends a query and gives the fields of the reply that repeats its command. `names` are the reply's names where they
 * differ from the query's.
 */
export type Request = (query: string, names?: string[]) => Promise<string[]>;

/** Queries, each with the time in ms after which it is sent. */
export type Queries = [command: string, atMs: number][];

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
  /** The replies that some firmware never gives: when they stay out, nothing is told and the form opens without them. */
  optional?: string[];
  /** The replies that fill no field: the form stays open while they are awaited. */
  shown?: string[];
  /**
   * Takes all other replies, for a page that knows one by a mark in it or only shows what comes. On a form it returns
   * true for the reply that the form waits for.
   */
  rest?: (text: string) => unknown;
  /** The settings of a Save. Null: nothing was read yet or the form is wrong. An empty list: say nothing. */
  save?: () => string[] | null;
  /** In place of sending what `save` gives, for a page that asks first. */
  submit?: () => void;
  /** Runs when the recorder took all settings of a Save. */
  saved?: () => void;
  /** In place of the toasts that tell how a setting ended. */
  onStatus?: Told;
  /** Hears that the platform refuses what the page asks. True: the page asks on, so nothing is told. */
  onRefusal?: () => boolean;
  /** The user edits what the replies fill; so it is by itself on a page with `save`. */
  isForm?: boolean;
  /** What the user edits. Return and the guided setup ask before changes are dropped that weren't saved. */
  draft?: () => unknown;
}

export interface DeviceTalk {
  /** The bar's Query. */
  search(): void;
  /** The bar's Save. */
  submit(): void;
  /** Whether Save does anything. */
  canSave: boolean;
  /** For what only reads: what the recorder leaves out is asked again. */
  sendAll(queries: Queries): void;
  /**
   * Asks once, for what changes something and for what the page asks again and again. `kind` says so where the question
   * only reads: its answer may then also be that to Query.
   */
  send(query: string, kind?: Kind): void;
  /** Whether what `sendAll` has asked is still unanswered. */
  awaits(query: string): boolean;
  /** The answers to all that was asked until now are for nobody, and nothing waits for them. */
  forget(): void;
  /** Sends settings outside of a Save; their results are told the same way. `taken` runs when the recorder took all. */
  change(settings: string[] | null, taken?: () => void): void;
  /** As `change`, for settings that hold the draft or take its place. */
  save(settings: string[] | null, taken?: () => void): void;
  /** Timers that end with the page; `every` gives the function that ends it earlier. */
  later(ms: number, run: () => void): () => void;
  /** As `later`, for an answer: counted from when queries leave, which on a platform wait for the login. */
  sinceAsked(ms: number, run: () => void): () => void;
  every(ms: number, run: () => void): () => void;
  /** A pause in `read`; it never ends once the page is left. */
  wait(ms: number): Promise<void>;
  /** The form waits for a reply that fills it: until then nobody can change it. */
  isReading: Readonly<Ref<boolean>>;
  /** A Save of this page waits for its results. */
  isSaving: Readonly<Ref<boolean>>;
  /** The user has begun to edit: from then on only Query fills the form. */
  touch(): void;
  /** Asks where the user has changed the draft since it was read or saved; true when nothing is to be kept. */
  mayLeave(): Promise<boolean>;
  /**
   * The draft counts as saved as it is now: after a setting that leaves outside of `save`, or when the page itself has
   * filled the form. Gives the function that takes this back.
   */
  keepDraft(): () => void;
  /** The recorder left a query unanswered, or its reply was of no use. */
  isSilent: Readonly<Ref<boolean>>;
  /** Why the platform has refused what the page asked. */
  refusal: Readonly<Ref<string | undefined>>;
  /** All replies should have come by now: a page that still lacks its values stops waiting for them. */
  isOverdue: Readonly<Ref<boolean>>;
}

/** A step of a chain is asked for anew in this rhythm. */
const repeatTime = 2000;
/**
 * No recorder has lists as long as this, nor within a field. A garbled one must not fill the page, so it counts as
 * missing. The figures in a reply with JSON may have any number of commas.
 */
const isEndless = (fields: string[]) =>
  !fields.some((field) => field.startsWith("{")) &&
  [fields, ...fields.map((field) => field.split(/[*#|~^!]/))].some(({ length }) => length > 500);
/** In place of a name, for a reply that `rest` knows. */
const restName = "";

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
export function useDevicePage(options: Options): DeviceTalk {
  const { queries, read, resends = 0, silenceText, replies = {}, optional = [], shown = [], rest, save } = options;
  const { isForm = Boolean(save), onStatus = tellResult } = options;
  const { later, every } = useTimers();
  const at = (ms: number, run: () => void) => (ms === 0 ? run() : later(ms, run));
  const hasReply = (name: string) => Object.hasOwn(replies, name);

  const isSilent = ref(false);
  const refusal = ref<string>();
  function tellSilence() {
    isSilent.value = true;
    showFailToast(refusal.value ?? silenceText ?? t("wifi.searchError"));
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
    stopOverdue = sinceAsked(later)(PATIENCE, () => {
      isOverdue.value = true;
    });
  }

  const waits = replyWaits(later, optional, tellSilence);
  const isReading = computed(() => isForm && waits.names().some((name) => !shown.includes(name)));
  /** Whether the user has edited the form since it was last read as a whole. */
  let isTouched = false;
  const draft = watchDraft(() => options.draft?.());

  function awaitReply(query: string, inMs: number) {
    const { name } = parseCommand(query);
    const key = hasReply(name) ? name : restName;
    if (key !== restName || (isForm && rest)) waits.begin(key, inMs);
  }

  function refused(code: number) {
    const isAsking = awaited || waits.names().length > 0 || (asked.size > 0 && !isOverdue.value);
    if (!isAsking || options.onRefusal?.()) return;
    awaited?.stop();
    waits.end();
    stopOverdue();
    isOverdue.value = true;
    refusal.value = refusalText(code);
    tellSilence();
  }

  function send(query: string, kind?: Kind) {
    awaitReply(query, 0);
    expectReply(query);
    askRecorder(listener, query, kind);
  }

  function sendAll(timed: Queries) {
    for (const [query, atMs] of timed) {
      awaitReply(query, atMs);
      at(atMs, () => {
        expectReply(query);
        readRecorder(listener, query);
      });
    }
  }

  /** The one reply that a chain waits for. It may still come after the page has told of the silence. */
  let awaited: { names: string[]; take(fields: string[]): void; stop(): void } | undefined;

  const request: Request = (query, names = [parseCommand(query).name]) =>
    new Promise((take) => {
      let left = resends;
      const repeat = () => {
        if (left-- > 0) return void askRecorder(listener, query, { reads: true, isRepeat: true });
        stop();
        tellSilence();
      };
      const stop = resends ? every(repeatTime, repeat) : sinceAsked(later)(PATIENCE, repeat);
      awaited = { names, take, stop };
      expectReply(query);
      if (resends) askRecorder(listener, query, { reads: true });
      else readRecorder(listener, query);
    });

  function reply(text: string) {
    const { name, fields } = parseCommand(text);
    if (isEndless(fields)) return;
    refusal.value = undefined;
    if (awaited?.names.includes(name)) {
      const { take, stop } = awaited;
      awaited = undefined;
      isSilent.value = false;
      stop();
      return take(fields);
    }
    const key = hasReply(name) ? name : restName;
    // What comes late, or without being asked for, doesn't undo what the user has set.
    if (isForm && isTouched && !waits.has(key) && !shown.includes(name)) return;
    if (key === restName) {
      if (rest?.(text) === true) waits.take(restName);
      return;
    }
    isSilent.value = false;
    waits.take(name);
    if (replies[name]?.(fields, text) === false) tellSilence();
  }

  function take(text: string) {
    const wasReading = isReading.value;
    draft.fill(() => reply(text));
    // Query has taken the place of all that the user had set.
    if (wasReading && !isReading.value && !isTouched) draft.keep();
  }

  function ask(isOpening: boolean) {
    awaited?.stop();
    waits.end();
    asked.clear();
    refusal.value = undefined;
    isTouched = false;
    expectReply("");
    draft.fill(() => {
      read?.(request, isOpening);
      sendAll(queries?.(isOpening) ?? []);
    });
  }

  const isSaving = ref(false);

  function change(settings: string[] | null, taken?: () => void, holdsDraft = false) {
    if (!settings) return showFailToast(t("toast[2]"));
    if (settings.length === 0) return;
    isSaving.value = true;
    const takeBack = holdsDraft ? draft.keep() : undefined;
    sendSave(settings, (ok, code) => {
      isSaving.value = false;
      if (!ok) takeBack?.();
      if (!isListening(listener)) return tellResult(ok);
      onStatus(ok, code);
      if (ok) taken?.();
    });
  }

  const listener: Listener = { reply: take, result: onStatus, refused };
  let leave = () => {};
  onMounted(() => {
    leave = listen(listener);
    draft.keep();
    ask(true);
  });
  onUnmounted(() => leave());

  return {
    search() {
      if (!options.quietSearch) showToast(t("toast[0]"));
      forget(listener); // what was asked before may be answered with settings from before a Save
      ask(false);
    },
    submit() {
      if (options.submit) options.submit();
      else if (save) change(save(), options.saved, true);
    },
    canSave: Boolean(save || options.submit),
    send,
    sendAll,
    awaits: (query) => isUnanswered(listener, query),
    forget() {
      forget(listener);
      waits.end();
    },
    change: (settings, taken) => change(settings, taken),
    save: (settings, taken) => change(settings, taken, true),
    later,
    sinceAsked: sinceAsked(later),
    every,
    wait: (ms) => new Promise((resolve) => later(ms, resolve)),
    isReading,
    isSaving: readonly(isSaving),
    touch() {
      isTouched = true;
    },
    mayLeave: async () => draft.isKept() || confirmed(t("common.unsaved")),
    keepDraft: draft.keep,
    isSilent: readonly(isSilent),
    refusal: readonly(refusal),
    isOverdue: readonly(isOverdue),
  };
}
