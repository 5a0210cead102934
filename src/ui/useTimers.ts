/*
 * Wraps setTimeout and setInterval so that what still runs is in one set, which `cancelAll`
 * empties.
 */
import { onScopeDispose } from "vue";

type Timer = ReturnType<typeof setTimeout>;

/** Timers that end with the calling component. `later` and `every` give the function that ends theirs earlier. */
export function useTimers() {
  const timers = new Set<Timer>();
  let hasEnded = false;

  function cancel(timer: Timer) {
    // This ends intervals too, as both kinds of timer share their ids.
    clearTimeout(timer);
    timers.delete(timer);
  }
  function cancelAll() {
    for (const timer of timers) cancel(timer);
  }
  function keep(timer: Timer) {
    // Work that goes on after the scope's end, say past an await, may still ask for a timer: it is
    // cleared before it can fire.
    if (hasEnded) cancel(timer);
    else timers.add(timer);
    return () => cancel(timer);
  }
  onScopeDispose(() => {
    hasEnded = true;
    cancelAll();
  });

  function later(ms: number, work: () => unknown) {
    const timer: Timer = setTimeout(() => {
      timers.delete(timer);
      work();
    }, ms);
    return keep(timer);
  }
  const every = (ms: number, work: () => unknown) => keep(setInterval(work, ms));
  return { later, every, cancelAll };
}
