import { onBeforeUnmount } from "vue";
import { openLoading } from "./loading.ts";

/** The loading mask of a page, which doesn't stay over the next one. */
export function useMask() {
  let isOpen = false;
  function close() {
    isOpen = false;
    openLoading("close");
  }
  /** Unlike `close`, it leaves a toast alone that has come since the mask ended. */
  const release = () => isOpen && close();
  onBeforeUnmount(release);
  return {
    open(seconds?: number) {
      isOpen = true;
      openLoading("open", seconds);
    },
    close,
    release,
  };
}
