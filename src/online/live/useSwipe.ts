import { ref } from "vue";

/** In px. */
const SLOP = 8;
const SHORTEST = 40;
/** How much of the finger's way the track follows where no page lies. */
const RESISTANCE = 0.3;

/** Drags a row of pages sideways, with a finger or the mouse. A step is 1 for the next page, -1 for the previous. */
export function useSwipe(pager: { isLocked(): boolean; has(step: number): boolean; turn(step: number): void }) {
  const offset = ref(0);
  const isDragging = ref(false);
  let start: { x: number; y: number; isAcross?: boolean } | undefined;
  let hasSwiped = false;

  function end() {
    const step = -Math.sign(offset.value);
    if (Math.abs(offset.value) >= SHORTEST && pager.has(step)) {
      hasSwiped = true;
      pager.turn(step);
    }
    start = undefined;
    offset.value = 0;
    isDragging.value = false;
  }

  function begin({ clientX: x, clientY: y }: PointerEvent) {
    hasSwiped = false;
    if (!pager.isLocked()) start = { x, y };
  }

  function move({ clientX, clientY }: PointerEvent) {
    if (!start) return;
    const [across, down] = [clientX - start.x, clientY - start.y];
    if (Math.max(Math.abs(across), Math.abs(down)) >= SLOP) start.isAcross ??= Math.abs(across) > Math.abs(down);
    if (!start.isAcross) return;
    isDragging.value = true;
    offset.value = pager.has(-Math.sign(across)) ? across : across * RESISTANCE;
  }

  /** True, once, for the click that ends a swipe. */
  function swallowsTap() {
    const swallows = hasSwiped;
    hasSwiped = false;
    return swallows;
  }

  return { offset, isDragging, begin, move, end, swallowsTap };
}
