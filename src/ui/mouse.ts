/** Vant's components that follow a finger only. Maps and pictures take the mouse themselves and must not get both. */
const draggable =
  ".van-picker-column, .van-slider, .van-swipe, .van-swipe-cell, .van-pull-refresh, .van-floating-panel";
/** How far the mouse may slip in a click, and how far a wheel turns for one line of a picker, in px. */
const slip = 5;
const wheelStep = 40;

/** Lets a mouse drag pickers, sliders and swipes as a finger does, and its wheel turn a picker. */
export function installMouse() {
  addEventListener("pointerdown", drag, { capture: true });
  addEventListener("wheel", turnPicker, { passive: false });
}

function drag(down: PointerEvent) {
  const { target } = down;
  if (down.pointerType !== "mouse" || down.button !== 0 || !(target instanceof Element)) return;
  if (!target.closest(draggable) || target.closest("input, textarea, .leaflet-container")) return;

  const touch = (type: string, { clientX, clientY }: PointerEvent) => {
    const changedTouches = [{ identifier: 0, target, clientX, clientY }];
    const touches = type === "touchstart" || type === "touchmove" ? changedTouches : [];
    const event = new Event(type, { bubbles: true, cancelable: true });
    target.dispatchEvent(Object.assign(event, { touches, targetTouches: touches, changedTouches }));
  };

  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  let hasMoved = false;
  const move = (event: PointerEvent) => {
    hasMoved ||= Math.hypot(event.clientX - down.clientX, event.clientY - down.clientY) > slip;
    if (hasMoved) touch("touchmove", event);
  };
  const end = (event: PointerEvent) => {
    removeEventListener("pointermove", move, options);
    touch(event.type === "pointerup" ? "touchend" : "touchcancel", event);
    // A finger that has dragged makes no click; the mouse's comes right after this event.
    if (hasMoved) addEventListener("click", swallow, options);
    setTimeout(() => listening.abort());
  };
  addEventListener("pointermove", move, options);
  for (const type of ["pointerup", "pointercancel"] as const) addEventListener(type, end, options);
  for (const type of ["selectstart", "dragstart"]) addEventListener(type, swallow, options);
  touch("touchstart", down);
}

function swallow(event: Event) {
  event.preventDefault();
  event.stopPropagation();
}

let turned = 0;

function turnPicker(event: WheelEvent) {
  const column = event.target instanceof Element && event.target.closest(".van-picker-column");
  if (!column) return;
  event.preventDefault();
  turned += event.deltaY;
  if (Math.abs(turned) < wheelStep) return;
  const selected = column.querySelector(".van-picker-column__item--selected");
  const next = turned > 0 ? selected?.nextElementSibling : selected?.previousElementSibling;
  turned = 0;
  if (next instanceof HTMLElement) next.click();
}
