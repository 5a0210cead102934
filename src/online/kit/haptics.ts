import { onControlTap } from "../../ui/controlTaps.ts";
import { appBridge, isInApp } from "../host/bridge.ts";
import { getUrlQuery } from "../host/startQuery.ts";

/** A script of the page may set these. `exclude` holds the selectors of elements that don't vibrate. */
const page = globalThis as {
  clickHaptic?: { enabled?: boolean; throttle?: unknown; duration?: unknown; exclude?: unknown[] };
};

const THROTTLE = 60;
const DURATION = 20;

let lastVibration = 0;
let isInstalled = false;

function numberOr(fallback: number, setting: unknown): number {
  const value = (setting ?? "") === "" ? Number.NaN : Number(setting);
  return Number.isFinite(value) && value >= 0 ? value : fallback;
}

/** One vibration, unless they are switched off or the last one has just begun. */
export function haptic(length?: number) {
  const { enabled, throttle, duration } = page.clickHaptic ?? {};
  if (enabled === false || Date.now() - lastVibration < numberOr(THROTTLE, throttle)) return;
  lastVibration = Date.now();
  if (isInApp()) return appBridge.sendMessage(70018, {});
  try {
    navigator.vibrate?.(numberOr(numberOr(DURATION, duration), length));
  } catch {
    // A tap does its work without it.
  }
}

function isInside(target: EventTarget | null, selector: unknown): boolean {
  try {
    return target instanceof Element && typeof selector === "string" && Boolean(target.closest(selector));
  } catch {
    return false;
  }
}

export function installClickHaptic() {
  if (isInstalled) return;
  isInstalled = true;
  page.clickHaptic = { ...page.clickHaptic, enabled: !["", "0", "false"].includes(getUrlQuery("haptic")) };
  onControlTap(({ target }) => {
    if (!page.clickHaptic?.exclude?.some((selector) => isInside(target, selector))) haptic();
  });
}
