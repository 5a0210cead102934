import { type Ref, ref, type ShallowRef } from "vue";
import { atMost } from "../../ui/atMost.ts";
import { closeOnBack } from "../../ui/backKey.ts";
import { useTimers } from "../../ui/useTimers.ts";
import { t } from "../texts/catalogue.ts";
import { LONGEST_WAIT, toast } from "./toasts.ts";

/** How long the result of a last Save stays in sight. */
const RESULT_TIME = 1200;

/**
 * Gives what a page's header does before Back while a Save is under way. No other page could tell how that ended, so it
 * ends first; `saved` tells whether it was taken. After a failure the page stays.
 */
export function useLastSave(
  header: Readonly<ShallowRef<{ back(): void } | null>>,
  isSaving: Ref<boolean>,
  saved: () => Promise<boolean>,
) {
  const isLeaving = ref(false);
  const { later } = useTimers();

  // Who presses the phone's Back key again leaves at once.
  closeOnBack(
    () => isSaving.value && !isLeaving.value,
    () => header.value?.back(),
  );

  return async function lastSave() {
    if (!isSaving.value) return true;
    isLeaving.value = true;
    const isSaved = await atMost(LONGEST_WAIT, saved());
    if (isSaved === undefined) toast(t("car.timeout"));
    if (isSaved !== false) await new Promise<void>((resolve) => later(RESULT_TIME, resolve));
    isLeaving.value = false;
    return isSaved !== false;
  };
}
