import { closeToast, showLoadingToast, showToast } from "vant";

export { closeToast };

export const LONGEST_WAIT = 15_000;

/** A mask that takes all taps. It ends with `closeToast`, with the next toast, or by itself. */
export function showLoading(message = "") {
  showLoadingToast({ message, overlay: true, forbidClick: true, duration: LONGEST_WAIT });
}

/** The same, but taps pass. */
export function showProgress(message: string) {
  showLoadingToast({ message, duration: LONGEST_WAIT });
}

export function toggleLoadingMask(state: string) {
  if (state === "open") showLoading();
  else closeToast();
}

export function toast(message: string) {
  showToast({ message });
}
