import type { HostCallbacks } from "../../protocol/host.ts";

/** What a page takes of the answers while it is shown. */
export interface Listener {
  reply(text: string): void;
  /** True when the result answers a setting of this page. */
  awaitsResult(): boolean;
  result(ok: boolean, code?: number): void;
}

const listeners: Listener[] = [];

/** Takes part in all answers until the returned function is called. */
export function listen(listener: Listener): () => void {
  listeners.push(listener);
  return () => {
    listeners.splice(listeners.indexOf(listener), 1);
  };
}

const callbacks: Pick<HostCallbacks, "callJSResult" | "callJSResult_Status"> = {
  callJSResult(text) {
    for (const listener of [...listeners]) listener.reply(text);
  },
  callJSResult_Status(text, code) {
    const target = listeners.find((listener) => listener.awaitsResult()) ?? listeners.at(-1);
    target?.result(text.includes("Success"), code);
  },
};

/** The two global functions through which recorder, platform and embedding page answer every settings page. */
const globals = Object.assign(globalThis, callbacks);

// Called by name, as the shell does, so that whoever replaces one of them hears the answers of every way.
export const callJSResult: HostCallbacks["callJSResult"] = (...args) => globals.callJSResult(...args);
export const callJSResult_Status: HostCallbacks["callJSResult_Status"] = (...args) =>
  globals.callJSResult_Status(...args);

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
