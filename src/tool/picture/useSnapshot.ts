import { showToast } from "vant";
import { onBeforeUnmount, ref } from "vue";
import { openLoading } from "../kit/loading.ts";
import { t } from "../texts.ts";
import { openPictureSocket } from "./mediaSocket.ts";

const TIMEOUT = 10_000;
const EMPTY_DELAY = 2000;

/** A still picture through the platform, under the loading mask. A picture stays until the next one has come. */
export function useSnapshot() {
  const imageUrl = ref("");
  let closeSocket: (() => void) | undefined;
  /** Runs as long as the mask is this picture's. */
  let timer: ReturnType<typeof setTimeout> | undefined;

  function endMask() {
    if (timer === undefined) return;
    clearTimeout(timer);
    timer = undefined;
    openLoading("close");
  }

  function failIn(ms: number) {
    clearTimeout(timer);
    timer = setTimeout(() => {
      endMask();
      showToast(t("wifi.calibMsgs[0]"));
    }, ms);
  }

  /** Of a channel counted from 0. */
  function startVideo(channel: number) {
    openLoading("open");
    closeSocket?.();
    failIn(TIMEOUT);
    closeSocket = openPictureSocket(channel + 1, (picture) => {
      if (picture === "") return failIn(EMPTY_DELAY);
      if (picture) imageUrl.value = picture;
      endMask();
    });
  }

  onBeforeUnmount(() => {
    closeSocket?.();
    endMask();
  });

  return { imageUrl, startVideo };
}
