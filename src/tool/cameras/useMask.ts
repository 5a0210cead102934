import { onBeforeUnmount } from "vue";
import { openLoading } from "../kit/loading.ts";

/** The loading mask of a page, which doesn't stay over the next one. */
export function useMask() {
  let isOpen = false;
  function close() {
    isOpen = false;
    openLoading("close");
  }
  onBeforeUnmount(() => isOpen && close());
  return {
    open(seconds?: number) {
      isOpen = true;
      openLoading("open", seconds);
    },
    close,
  };
}
