import { onMounted, onUnmounted } from "vue";
import { closeTopmost } from "../../ui/backKey.ts";
import { provideCallback } from "../host/answers.ts";

/** The return controls of the shown page. */
const returns: (() => void)[] = [];

/** The phone's Back key does what this return control does. Call it in a set-up. */
export function returnOnBack(back: () => void) {
  onMounted(() => returns.push(back));
  onUnmounted(() => returns.splice(returns.indexOf(back), 1));
}

/** Says no to the question that stands over the page. */
function answerDialog(): boolean {
  const dialogs = [...document.querySelectorAll<HTMLElement>(".van-dialog")];
  const dialog = dialogs.findLast(({ style }) => style.display !== "none");
  dialog?.querySelector<HTMLElement>(".van-dialog__cancel, .van-dialog__confirm")?.click();
  return dialog !== undefined;
}

/** Back closes what lies open over the page, or else returns. False on a page without a return control. */
export function goBackOnePage(): boolean {
  if (answerDialog() || closeTopmost()) return true;
  const back = returns.at(-1);
  back?.();
  return back !== undefined;
}
provideCallback("goBackOnePage", goBackOnePage);
