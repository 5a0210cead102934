import { hasClickHandler } from "./controlTaps.ts";
import { NEAR } from "./nearTap.ts";

/** So soon after the last tap another one at its place may be a slip, in ms. */
const SOON = 500;
/** What moves on under the finger, for the next tap. */
const moving = ".van-picker-column, .leaflet-container";
/** Takes double taps, also where the first one brings buttons. */
const doubleTapped = ".double-tap";
/**
 * A second tap would undo what these have done, leave one page more, or do their work again. "many-taps" marks a button
 * whose work people do mean again.
 */
const once = [
  "[aria-checked], .van-cell:has([aria-checked]), [aria-pressed], [aria-expanded], .van-popover__wrapper",
  ".van-nav-bar__left, .van-button--primary:not(.many-taps), .single-tap",
].join();
/** A finger that moves less has tapped, in px. */
const STILL = 5;

interface Tap {
  x: number;
  y: number;
  /** When the page took it: a busy one shows what it brings only then. */
  time: number;
  control: Element;
}

declare global {
  interface Window {
    lastTap?: Tap;
  }
}

/** A tap in one frame may open or close another one under the finger, so all of them share what was tapped last. */
function outermost(event: MouseEvent) {
  let { clientX: x, clientY: y } = event;
  let { window } = globalThis;
  while (window.frameElement) {
    const { left, top } = window.frameElement.getBoundingClientRect();
    x += left;
    y += top;
    window = window.parent as typeof window;
  }
  return { window, x, y, time: performance.timeOrigin + event.timeStamp };
}

function elementAt({ document }: Window, x: number, y: number): Element | null {
  const element = document.elementFromPoint(x, y);
  const inside = element && "contentWindow" in element && (element as HTMLIFrameElement).contentWindow;
  if (!inside) return element;
  const { left, top } = element.getBoundingClientRect();
  return elementAt(inside, x - left, y - top);
}

function isSlip(event: MouseEvent): boolean {
  const { window, x, y, time } = outermost(event);
  const last = window.lastTap;
  if (!last || time - last.time > SOON || Math.hypot(x - last.x, y - last.y) > NEAR) return false;
  const { control } = last;
  const isHit = (x: number, y: number) => {
    const element = elementAt(window, x, y);
    return control === controlOf(element) || (control.matches(doubleTapped) && control.contains(element));
  };
  const isSame = isHit(x, y);
  const isThere = isSame || isHit(last.x, last.y);
  return !isThere || (isSame && control.matches(once)) || control.closest("[class*=-leave-active]") !== null;
}

/** The innermost one that takes a tap here. */
function controlOf(tapped: Element | null): Element | null {
  const whole = tapped?.closest(moving);
  if (whole) return whole;
  let element = tapped;
  while (element && !hasClickHandler(element)) element = element.parentElement;
  return element ?? tapped;
}
const controlUnder = ({ target }: MouseEvent) => controlOf(target instanceof Element ? target : null);

function remember(event: MouseEvent, control: Element | null) {
  const { window, x, y } = outermost(event);
  if (control) window.lastTap = { x, y, time: performance.timeOrigin + performance.now(), control };
}

/**
 * People tap twice, above all in gloves, and the second tap must not press what the first one has brought under the
 * finger. Install it before anything else that listens to taps.
 */
export function installSecondTapGuard() {
  let slips = false;
  /** A field may open its sheet before the tap ends, so what was tapped is what the finger came down on. */
  let control: Element | null = null;
  let down = { clientX: 0, clientY: 0 };

  function guard(event: Event) {
    // A press of a key is a click without a count.
    if (!(event instanceof MouseEvent) || (event.type === "click" && event.detail === 0)) return;
    if (event.type === "pointerdown") {
      slips = false;
      down = event;
    }
    if (!event.type.endsWith("up")) slips ||= isSlip(event);
    if (slips) {
      event.stopImmediatePropagation();
      event.preventDefault();
    } else if (event.type === "pointerdown") control = controlUnder(event);
    else if (event.type === "click") remember(event, control ?? controlUnder(event));
    // A busy browser may send the next click without what comes before it.
    if (event.type === "click") {
      slips = false;
      control = null;
    }
  }
  /** Some listen to touches alone. To them a slip is a touch only once the finger goes on, as to turn a wheel. */
  let heldBack: TouchEvent | undefined;
  function guardTouch(event: TouchEvent) {
    if (event === heldBack) return;
    if (event.type === "touchstart") heldBack = slips ? event : undefined;
    const [finger] = event.changedTouches;
    if (!heldBack || !finger) return;
    const way = Math.hypot(finger.clientX - down.clientX, finger.clientY - down.clientY);
    if (event.type === "touchstart" || way < STILL) return event.stopImmediatePropagation();
    heldBack.target?.dispatchEvent(heldBack);
    heldBack = undefined;
  }
  for (const type of ["touchstart", "touchmove", "touchend", "touchcancel"] as const) {
    addEventListener(type, guardTouch, { capture: true, passive: true });
  }
  for (const type of ["pointerdown", "pointerup", "mousedown", "mouseup", "click", "dblclick"]) {
    addEventListener(type, guard, { capture: true });
  }
}
