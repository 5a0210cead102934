import { onControlTap } from "../../ui/controlTaps.ts";
import { insidePage } from "../../ui/phone.ts";
import { getQueryString } from "../startQuery.ts";

/** The message that asks the shell for one short vibration. */
export const VIBRATE_CODE = 70018;
const DEFAULT_DURATION = 20;
const THROTTLE = 60;

let pushed: boolean | undefined;
let lastVibration = 0;

/** The shell pushes its switch here; from then on the start query no longer counts. */
export function setHapticEnabled(value: unknown) {
  pushed = Boolean(value);
}
Object.assign(globalThis, { __tvkSetHapticEnabled: setHapticEnabled });

export function isHapticEnabled(): boolean {
  if (pushed !== undefined) return pushed;
  const value = /[?&]haptic=([^&]*)/.exec(location.search)?.[1];
  if (value === undefined) return false;
  try {
    return !["0", "false"].includes(decodeURIComponent(value));
  } catch {
    return false;
  }
}

/** One vibration, unless the switch is off or the last one has just begun. */
export function haptic(duration = DEFAULT_DURATION) {
  const now = Date.now();
  if (!isHapticEnabled() || now - lastVibration < THROTTLE) return;
  lastVibration = now;
  if (getQueryString("appType")) insidePage.postMessage({ target: "web_view", data: { code: VIBRATE_CODE } });
  else navigator.vibrate?.(duration);
}

let isInstalled = false;

/** Every tap on a control vibrates, but for those inside an element with `data-no-haptic`. */
export function installClickHaptic() {
  if (isInstalled) return;
  isInstalled = true;
  onControlTap(() => haptic());
}
