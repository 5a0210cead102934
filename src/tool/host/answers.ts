import { showFailToast } from "vant";
import type { HostCallbacks } from "../../protocol/host.ts";
import { type Kind, PATIENCE } from "../../protocol/recorder/ledger.ts";
import { postAN } from "./postAN.ts";
import { refusalText } from "./refusals.ts";
import { type Listener, ledger, takeResult } from "./saves.ts";
import { sinceAsked, type Timer } from "./sinceAsked.ts";

const listeners: Listener[] = [];

/** Takes part in all answers until the returned function is called. */
export function listen(listener: Listener): () => void {
  listeners.push(listener);
  return () => {
    listeners.splice(listeners.indexOf(listener), 1);
    forget(listener);
  };
}

/** The answers to what it has asked until now are for nobody. */
export const forget = (asker: Listener) => ledger.leave(asker);

export const isListening = (listener: Listener) => listeners.includes(listener);

/** Sends a question. Its answer never reaches a page that has taken the place of the one that asked. */
export function ask(asker: Listener, query: string, kind?: Kind) {
  const isOpen = ledger.query(query, asker, kind);
  postAN.ANSend(query);
  return isOpen;
}

const later: Timer = (ms, run) => {
  const timer = setTimeout(run, ms);
  return () => clearTimeout(timer);
};

/** The same for what changes nothing: it is asked again when half of the asker's patience is over. */
export function read(asker: Listener, query: string) {
  const isOpen = ask(asker, query, { reads: true });
  sinceAsked(later)(
    PATIENCE / 2,
    () => isOpen() && isListening(asker) && ask(asker, query, { reads: true, isRepeat: true }),
  );
}

export const isUnanswered = (asker: Listener, query: string) =>
  ledger.unanswered().some(([other, text]) => other === asker && text === query);

const callbacks: Pick<HostCallbacks, "callJSResult" | "callJSResult_Status" | "askAgain"> = {
  callJSResult(text) {
    // A report, which nobody has asked for, is for everybody.
    for (const listener of ledger.reply(text) ?? [...listeners]) listener.reply(text);
  },
  callJSResult_Status(text, code) {
    const ok = text.includes("Success");
    const reason = ok ? undefined : refusalText(code);
    for (const tell of takeResult(ok, code) ?? listeners.slice(-1).map(({ result }) => result)) {
      tell(ok, code);
      if (reason) showFailToast(reason); // in place of the page's own toast, which knows none
    }
  },
  askAgain(openedAt = performance.now()) {
    const unanswered = ledger.unanswered(openedAt);
    ledger.forget(openedAt);
    for (const question of unanswered) read(...question);
  },
};

/** The global functions through which recorder, platform and embedding page answer every settings page. */
const globals = Object.assign(globalThis, callbacks);

// Called by name, as the shell does, so that whoever replaces one of them hears the answers of every way.
export const callJSResult: HostCallbacks["callJSResult"] = (...args) => globals.callJSResult(...args);
export const callJSResult_Status: HostCallbacks["callJSResult_Status"] = (...args) =>
  globals.callJSResult_Status(...args);

export const askAgain: HostCallbacks["askAgain"] = (...args) => globals.askAgain(...args);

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
