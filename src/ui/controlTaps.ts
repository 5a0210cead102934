/** Vue keeps an element's handlers in a record under a symbol of this name. */
export function hasClickHandler(target: EventTarget): boolean {
  const key = Object.getOwnPropertySymbols(target).find((symbol) => symbol.description === "_vei");
  const handlers = key && (Reflect.get(target, key) as Record<string, unknown>);
  return Boolean(handlers && Object.keys(handlers).some((name) => handlers[name] && /^onClick($|[A-Z])/.test(name)));
}

/** Tells of every tap on a control, but for those inside an element with `data-no-haptic`. */
export function onControlTap(tapped: (event: Event) => void) {
  document.addEventListener(
    "click",
    (event) => {
      const path = event.composedPath();
      const isQuiet = path.some((target) => target instanceof Element && target.hasAttribute("data-no-haptic"));
      if (!isQuiet && path.some(hasClickHandler)) tapped(event);
    },
    { capture: true, passive: true },
  );
}
