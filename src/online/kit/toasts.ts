import { closeToast as close, showToast, type ToastOptions } from "vant";

export const LONGEST_WAIT = 15_000;

let reminder: ReturnType<typeof setTimeout> | undefined;

function show(options: ToastOptions) {
  clearTimeout(reminder);
  showToast(options);
}

export function closeToast() {
  clearTimeout(reminder);
  close();
}

/** A mask that takes all taps. It ends with `closeToast`, with the next toast, or by itself. */
export function showLoading(message = "") {
  show({ type: "loading", message, overlay: true, forbidClick: true, duration: LONGEST_WAIT });
}

/** The same, but taps pass. */
export function showProgress(message: string, duration = LONGEST_WAIT) {
  show({ type: "loading", message, duration });
}

/** For what may take longer than a mask lasts, and leaves the page empty: after the mask the message stays. */
export function showLongLoading(message: string) {
  showLoading(message);
  reminder = setTimeout(showProgress, LONGEST_WAIT, message, 0);
}

export function toggleLoadingMask(state: string) {
  if (state === "open") showLoading();
  else closeToast();
}

export function toast(message: string) {
  show({ message });
}
