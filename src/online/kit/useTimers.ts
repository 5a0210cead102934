import { onScopeDispose } from "vue";

/** `later` is a `setTimeout` that ends with the calling component; it gives the way to cancel it. */
export function useTimers() {
  const timers = new Set<ReturnType<typeof setTimeout>>();
  let hasEnded = false;
  function cancelAll() {
    for (const timer of timers) clearTimeout(timer);
    timers.clear();
  }
  onScopeDispose(() => {
    hasEnded = true;
    cancelAll();
  });

  function later(ms: number, work: () => unknown) {
    const timer = setTimeout(() => timers.delete(timer) && !hasEnded && work(), ms);
    timers.add(timer);
    return () => clearTimeout(timer);
  }
  return { later, cancelAll };
}
