import { closeToast, showLoadingToast } from "vant";
import "vant/es/toast/style";

/** A spinner that blocks the page, until it is closed or its time is over. */
export function openLoading(kind: "open" | "close", seconds = 15) {
  if (kind === "open") showLoadingToast({ duration: seconds * 1000, forbidClick: true });
  else closeToast();
}
