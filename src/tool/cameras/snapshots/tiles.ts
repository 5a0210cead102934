// No application imports this.

import { computed, onUnmounted, type Ref, ref } from "vue";
import { useTimers } from "../../../ui/useTimers.ts";
import { provideCallback } from "../../host/answers.ts";
import { postAN } from "../../host/postAN.ts";
import { useMask } from "../../kit/useMask.ts";
import { openPictureSocket } from "../../picture/mediaSocket.ts";
import { useStreams } from "../../picture/useStreams.ts";
import { pictureRequest } from "./pictureRequest.ts";

export interface Tile {
  /** The camera's entry. */
  cmd: string;
  /** Empty when no picture could be taken; none while it is awaited. */
  img?: string;
}

/** A snapshot of each camera, taken one after the other under the loading mask. */
interface Snapshots {
  imageInfo: Readonly<Ref<Tile[]>>;
  onAsk(isOpening: boolean): void;
  onCameras(entries: string[]): void;
  /** Whether a tap on a tile may open the editor. */
  canLeave(): boolean;
}

/** From the recorder, through the host. All tiles are there from the start. */
export function useWifiSnapshots(): Snapshots {
  const mask = useMask();
  const cameras = ref<string[]>([]);
  const imageArr = ref<string[]>([]);
  let successImageNum = 0;
  const isComplete = () => successImageNum >= cameras.value.length;

  onUnmounted(
    provideCallback("callJSResult_IMG", (state, picture, channel) => {
      if (Number(state) === 0 || isComplete()) return;
      imageArr.value[Number(channel)] = picture;
      successImageNum++;
      if (isComplete()) return;
      postAN.ANsendSelectPhoto(successImageNum);
      mask.close();
    }),
  );

  return {
    imageInfo: computed(() => cameras.value.map((cmd, index) => ({ cmd, img: imageArr.value[index] }))),
    onAsk(isOpening) {
      successImageNum = 0;
      if (isOpening) mask.open(30);
    },
    onCameras(entries) {
      cameras.value = entries;
      postAN.ANsendSelectPhoto(0);
    },
    canLeave: isComplete,
  };
}

/** How long the media server may take for one picture, in ms. */
const PICTURE_TIME = 10_000;

/** From the platform's media server. A tile comes with its picture. */
export function usePlatformSnapshots(): Snapshots {
  const mask = useMask();
  const streams = useStreams();
  const imageInfo = ref<Tile[]>([]);
  const maskTimer = useTimers();

  function endMask() {
    maskTimer.cancelAll();
    mask.close();
  }

  /** Every step closes the socket of the one before, and ends its wait. */
  function getAllChannelImage([cmd, ...rest]: string[]) {
    streams.close();
    if (cmd === undefined) return imageInfo.value.length > 0 ? streams.later(1000, endMask) : undefined;
    const settle = (img: string | null) => {
      if (img === null) return;
      imageInfo.value.push({ cmd, img });
      getAllChannelImage(rest);
    };
    streams.hold(
      openPictureSocket(Number.parseInt(cmd, 10), settle, { request: pictureRequest(), failed: streams.close }),
    );
    // A camera that is skipped keeps its tile: the editor knows a camera by its place.
    streams.later(PICTURE_TIME, () => settle(""));
  }

  return {
    imageInfo,
    onAsk(isOpening) {
      if (isOpening) return mask.open(10);
      streams.close();
      imageInfo.value = [];
      maskTimer.cancelAll();
      maskTimer.later(1500, () => mask.open(30));
    },
    onCameras(entries) {
      imageInfo.value = [];
      getAllChannelImage(entries);
    },
    canLeave: () => true,
  };
}
