import { showFailToast } from "vant";
import type { HostCallbacks } from "../../protocol/host.ts";
import { commandName } from "../../protocol/recorder/commandName.ts";
import { refusalText } from "./refusals.ts";
import { takeResult } from "./saves.ts";

/** What a page takes of the answers while it is shown. */
export interface Listener {
  reply(text: string): void;
  /** The result of a setting that belongs to no Save. */
  result(ok: boolean, code?: number): void;
  /** The platform has refused a question. */
  refused?(code: number): void;
}

const listeners: Listener[] = [];

/** Takes part in all answers until the returned function is called. */
export function listen(listener: Listener): () => void {
  listeners.push(listener);
  return () => {
    listeners.splice(listeners.indexOf(listener), 1);
  };
}

export const isListening = (listener: Listener) => listeners.includes(listener);

/** The open questions, the oldest first. Replies carry no id, but they come in order. */
const questions: { query: string; asker: Listener }[] = [];
/** Longer than any page waits for its answer. */
const questionTime = 15_000;

/** Notes who has asked, so that a reply never reaches a page that has taken the place of the one that asked. */
export function expectAnswer(asker: Listener, query: string) {
  const question = { query, asker };
  questions.push(question);
  setTimeout(() => {
    const place = questions.indexOf(question);
    if (place >= 0) questions.splice(place, 1);
  }, questionTime);
}

/** Ends the question that a reply answers. True when its asker has gone, and nobody else has asked for the same. */
function isForNobody(reply: string): boolean {
  const place = questions.findIndex(({ query }) => commandName(query) === commandName(reply));
  const [question] = place < 0 ? [] : questions.splice(place, 1);
  if (!question || isListening(question.asker)) return false;
  return !questions.some(({ query, asker }) => query === question.query && isListening(asker));
}

const callbacks: Pick<HostCallbacks, "callJSResult" | "callJSResult_Status"> = {
  callJSResult(text) {
    if (isForNobody(text)) return;
    for (const listener of [...listeners]) listener.reply(text);
  },
  callJSResult_Status(text, code) {
    const ok = text.includes("Success");
    if (!takeResult(ok, code)) listeners.at(-1)?.result(ok, code);
    const reason = ok ? undefined : refusalText(code);
    if (reason) showFailToast(reason); // in place of the page's own toast, which knows none
  },
};

/** The two global functions through which recorder, platform and embedding page answer every settings page. */
const globals = Object.assign(globalThis, callbacks);

// Called by name, as the shell does, so that whoever replaces one of them hears the answers of every way.
export const callJSResult: HostCallbacks["callJSResult"] = (...args) => globals.callJSResult(...args);
export const callJSResult_Status: HostCallbacks["callJSResult_Status"] = (...args) =>
  globals.callJSResult_Status(...args);

/** Refusals name no question, but what keeps one from the recorder keeps all of them. */
export function refused(code: number) {
  for (const listener of [...listeners]) listener.refused?.(code);
}

/** Installs a global function that only some pages have, such as the one that takes pictures. */
export function provideCallback<Name extends keyof HostCallbacks>(
  name: Name,
  handler: HostCallbacks[Name],
): () => void {
  Object.assign(globalThis, { [name]: handler });
  return () => {
    if (Reflect.get(globalThis, name) === handler) Reflect.deleteProperty(globalThis, name);
  };
}
