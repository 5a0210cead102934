import { showFailToast } from "vant";
import type { HostCallbacks } from "../../protocol/host.ts";
import { postAN } from "./postAN.ts";
import { refusalText } from "./refusals.ts";
import { type Listener, ledger, takeResult } from "./saves.ts";

const listeners: Listener[] = [];

/** Takes part in all answers until the returned function is called. */
export function listen(listener: Listener): () => void {
  listeners.push(listener);
  return () => {
    listeners.splice(listeners.indexOf(listener), 1);
    ledger.leave(listener);
  };
}

export const isListening = (listener: Listener) => listeners.includes(listener);

/**
 * Sends a question. Its answer never reaches a page that has taken the place of the one that asked. Gives whether it is
 * still to come.
 */
export function ask(asker: Listener, query: string, isRepeat = false): () => boolean {
  const isOpen = ledger.query(query, asker, isRepeat);
  postAN.ANSend(query);
  return isOpen;
}

const callbacks: Pick<HostCallbacks, "callJSResult" | "callJSResult_Status" | "forgetQuestions"> = {
  callJSResult(text) {
    // Who asked for it has gone.
    if (ledger.reply(text)?.length === 0) return;
    for (const listener of [...listeners]) listener.reply(text);
  },
  callJSResult_Status(text, code) {
    const ok = text.includes("Success");
    if (!takeResult(ok, code)) listeners.at(-1)?.result(ok, code);
    const reason = ok ? undefined : refusalText(code);
    if (reason) showFailToast(reason); // in place of the page's own toast, which knows none
  },
  forgetQuestions: () => void ledger.end(),
};

/** The global functions through which recorder, platform and embedding page answer every settings page. */
const globals = Object.assign(globalThis, callbacks);

// Called by name, as the shell does, so that whoever replaces one of them hears the answers of every way.
export const callJSResult: HostCallbacks["callJSResult"] = (...args) => globals.callJSResult(...args);
export const callJSResult_Status: HostCallbacks["callJSResult_Status"] = (...args) =>
  globals.callJSResult_Status(...args);

export const forgetQuestions = () => globals.forgetQuestions();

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
