import { watch } from "vue";

/** What lies open over the page of an embedded application, the topmost last. */
const open: (() => void)[] = [];

/** While something lies open over the page, the phone's Back key closes it and the page stays. Call it in a set-up. */
export function closeOnBack(isOpen: () => boolean, close: () => void) {
  watch(
    isOpen,
    (is, _was, onCleanup) => {
      if (!is) return;
      open.push(close);
      onCleanup(() => open.splice(open.indexOf(close), 1));
    },
    { immediate: true },
  );
}

export const isCovered = () => open.length > 0;

/** False when nothing lies open. */
export function closeTopmost(): boolean {
  const close = open.at(-1);
  close?.();
  return close !== undefined;
}
