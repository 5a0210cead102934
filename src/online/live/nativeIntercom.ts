import { hostCallbacks } from "../host/callbacks.ts";

interface NativeResult {
  ok: boolean;
  code?: number;
  msg: string;
  reason: "native" | "superseded" | "timeout";
}

let endPending: ((result: NativeResult) => void) | undefined;

/** The shell's side of the intercom. Its results carry no id, so only the newest request waits for one. */
export const nativeIntercom = {
  onStatus: undefined as ((state: string, detail: string) => void) | undefined,

  request(post: () => void, timeout: number): Promise<NativeResult> {
    hostCallbacks.callJSResult_intercom ??= take;
    endPending?.({ ok: false, msg: "superseded", reason: "superseded" });
    return new Promise((resolve) => {
      const timer = setTimeout(() => endPending?.({ ok: false, msg: "native timeout", reason: "timeout" }), timeout);
      endPending = (result) => {
        clearTimeout(timer);
        endPending = undefined;
        resolve(result);
      };
      post();
    });
  },
};

function take(message: object) {
  const { type, state, detail = "", code, msg = "" } = message as Record<string, unknown>;
  if (type === "status") nativeIntercom.onStatus?.(String(state), String(detail));
  else endPending?.({ ok: String(code) === "200", code: Number(code), msg: String(msg), reason: "native" });
}
