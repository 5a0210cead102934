import type { HostCallbacks } from "../../protocol/host.ts";
import { useTimers } from "../../ui/useTimers.ts";
import { postToApp } from "../host/bridge.ts";
import { useHostCallback } from "../host/callbacks.ts";

/** What the shell has wrapped; over the recorder's Wi-Fi it hands replies on bare. */
function cmdText(argument: unknown): unknown {
  try {
    return JSON.parse(String(argument))?.cmdText;
  } catch {
    return argument;
  }
}

/**
 * Gives the way to ask the shell something that it answers by one of its calls. `read` gives null for a call that is no
 * answer; an empty one says that none will come. Without an answer in time there is none, and one that comes later is
 * dropped.
 */
export function useQuestion<Answer>(
  name: "callJSResult" | "callJSResult_Status" | "callJSResult_getLocation",
  ms: number,
  read: (text: unknown) => Answer | null,
) {
  const { later } = useTimers();
  let take: ((answer?: Answer) => void) | undefined;

  useHostCallback(name, (argument: Parameters<HostCallbacks[typeof name]>[0]) => {
    const text = cmdText(argument);
    const answer = text === "" ? undefined : read(text);
    if (answer !== null) take?.(answer);
  });

  return (...message: Parameters<typeof postToApp>) =>
    new Promise<Answer | undefined>((resolve) => {
      take = (answer) => {
        take = undefined;
        cancel();
        resolve(answer);
      };
      const cancel = later(ms, () => take?.());
      postToApp(...message);
    });
}
