import { insidePage } from "../../ui/insidePage.ts";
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

/** Vue keeps an element's handlers in a record under a symbol of this name. */
function hasClickHandler(target: EventTarget): boolean {
  const key = Object.getOwnPropertySymbols(target).find((symbol) => symbol.description === "_vei");
  const handlers = key && (Reflect.get(target, key) as Record<string, unknown>);
  return Boolean(handlers && Object.keys(handlers).some((name) => handlers[name] && /^onClick($|[A-Z])/.test(name)));
}

let isInstalled = false;

/** Every tap on a control vibrates, but for those inside an element with `data-no-haptic`. */
export function installClickHaptic() {
  if (isInstalled) return;
  isInstalled = true;
  document.addEventListener(
    "click",
    (event) => {
      if (!isHapticEnabled()) return;
      const path = event.composedPath();
      const isQuiet = path.some((target) => target instanceof Element && target.hasAttribute("data-no-haptic"));
      if (!isQuiet && path.some(hasClickHandler)) haptic();
    },
    { capture: true, passive: true },
  );
}
