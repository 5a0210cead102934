import { phone } from "../../phone/phone.ts";
import type { Call } from "../../protocol/host.ts";
import { plainKeys } from "../storage/storage.ts";

const SHORT = 20;

/** The user's switch: taps vibrate. */
export const isHapticEnabled = () =>
  [true, "true", 1, "1"].includes(plainKeys.read<string | boolean>("hapticEnabled") ?? false);

export function vibrate() {
  if (!isHapticEnabled()) return;
  // Not into the kept log: this runs at every tap.
  if (!phone.device.vibrate(SHORT)) console.warn("震动失败（Android 需 VIBRATE 权限）");
}

/** Tells the hosted page how the switch stands; the same again only after a second. */
export function hapticPush(call: Call): () => void {
  let last: boolean | undefined;
  let lastTime = 0;
  return () => {
    const enabled = isHapticEnabled();
    const now = Date.now();
    if (enabled === last && now - lastTime < 1000) return;
    last = enabled;
    lastTime = now;
    call("__tvkSetHapticEnabled", enabled);
  };
}
