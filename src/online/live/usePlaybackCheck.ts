import type { Ref } from "vue";
import { useTimers } from "../../ui/useTimers.ts";
import { useReturn } from "../player/useReturn.ts";
import { type ChannelEntry, isDark, videoOf } from "./entry.ts";

const CHECKS = 3;
/** In ms. */
const FRAME_WAIT = 500;

/** Web views stop videos that were hidden or lost the sound device. Gives the way to get them going after a time. */
export function usePlaybackCheck(shown: Ref<ChannelEntry[]>) {
  const { later } = useTimers();

  function check(video: HTMLVideoElement, count = 1) {
    const stream = video.srcObject as MediaStream | null;
    if (!stream?.active || video.clientWidth === 0) return;
    video.play().catch(() => {});
    if (!video.requestVideoFrameCallback || count === CHECKS) return;
    const cancel = later(FRAME_WAIT, () => {
      video.cancelVideoFrameCallback(request);
      if (video.srcObject !== stream) return;
      if (count === 1) {
        video.srcObject = null;
        video.srcObject = stream;
      }
      check(video, count + 1);
    });
    const request = video.requestVideoFrameCallback(cancel);
  }

  const checkAfter = (ms: number) =>
    later(ms, () => {
      for (const entry of shown.value) {
        const video = videoOf(entry);
        if (video && entry.playOrPause && !isDark(entry)) check(video);
      }
    });

  useReturn(() => checkAfter(0));
  return checkAfter;
}
