import { ref } from "vue";
import { useTimers } from "../../ui/useTimers.ts";
import { useVideo } from "../../ui/video/useVideo.ts";
import { isPicture } from "./useStreams.ts";

/** Nothing tells that a live stream has stopped, and its last picture would pass for a live one. */
const SILENCE = 5000;

/** As `useVideo`, for live streams: a picture that stands still leaves its canvas. */
export function useLiveVideo(canvases: Parameters<typeof useVideo>[0]) {
  const { bind, feed, clear: clearCanvas } = useVideo(canvases);
  /** The slots whose pictures move. */
  const flowing = ref(new Set<number>());
  const ends = new Map<number, () => void>();
  const { later } = useTimers();

  function clear(slot: number) {
    ends.get(slot)?.();
    flowing.value.delete(slot);
    clearCanvas(slot);
  }

  return {
    flowing,
    bind,
    feed(slot: number, hex: string, type: number, cameAt = Date.now()) {
      feed(slot, hex, type, cameAt);
      if (!isPicture(hex, type)) return;
      flowing.value.add(slot);
      ends.get(slot)?.();
      ends.set(
        slot,
        later(SILENCE, () => clear(slot)),
      );
    },
    /** Before another stream takes the slot. */
    clear,
  };
}
