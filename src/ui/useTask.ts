import { inject, onActivated, onDeactivated, onScopeDispose, ref } from "vue";
import { onTopKey } from "../phone/onTop.ts";

/** Gives `isOnTop`, which tells whether the caller's page still stands and no other one covers it. */
export function useOnTop() {
  const isTopPage = inject(onTopKey, () => true);
  let isShown = true;
  const show = () => (isShown = true);
  const hide = () => (isShown = false);
  onActivated(show);
  onDeactivated(hide);
  onScopeDispose(hide);
  return () => isShown && isTopPage();
}

/**
 * The task of a button that waits for a service: `const { busy, run } = useTask(async () => { … })`. Taps while it is
 * busy do nothing. `work` may give a function that tells the outcome, by a toast or another page: it is called only if
 * the task's page is still on top. What must happen in any case belongs into `work`.
 */
export function useTask<Args extends unknown[]>(work: (...args: Args) => Promise<(() => unknown) | undefined>) {
  const isOnTop = useOnTop();
  const busy = ref(false);

  async function run(...args: Args) {
    if (busy.value) return;
    busy.value = true;
    try {
      const tell = await work(...args);
      if (isOnTop()) await tell?.();
    } finally {
      busy.value = false;
    }
  }
  return { busy, run };
}
