import { showToast } from "vant";
import { onBeforeUnmount, ref } from "vue";
import { useTimers } from "../../ui/useTimers.ts";
import { useMask } from "../kit/useMask.ts";
import { t } from "../texts.ts";
import { openPictureSocket } from "./mediaSocket.ts";

const TIMEOUT = 10_000;
const EMPTY_DELAY = 2000;

/** A still picture through the platform, under the loading mask. A picture stays until the next one has come. */
export function useSnapshot() {
  const imageUrl = ref("");
  let closeSocket: (() => void) | undefined;
  const mask = useMask();
  const timeout = useTimers();

  function endMask() {
    timeout.cancelAll();
    mask.release();
  }

  function failIn(ms: number) {
    timeout.cancelAll();
    timeout.later(ms, () => {
      endMask();
      showToast(t("wifi.calibMsgs[0]"));
    });
  }

  /** Of a channel counted from 0. */
  function startVideo(channel: number) {
    mask.open();
    closeSocket?.();
    failIn(TIMEOUT);
    closeSocket = openPictureSocket(channel + 1, (picture) => {
      if (picture === "") return failIn(EMPTY_DELAY);
      if (picture) imageUrl.value = picture;
      endMask();
    });
  }

  onBeforeUnmount(() => closeSocket?.());

  return { imageUrl, startVideo };
}
