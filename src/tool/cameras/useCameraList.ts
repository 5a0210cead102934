import { ref } from "vue";
import { useEntry } from "../kit/guide.ts";
import { handOver } from "../kit/handOver.ts";
import { useDevicePage } from "../kit/useDevicePage.ts";
import { cameraModeSetting, type HandedCamera, readCameraMode } from "./cameraMode.ts";

interface Options {
  /** How long the first query waits, in ms. */
  delay: number;
  onAsk?(isOpening: boolean): void;
  /** Takes the camera entries of each reply. */
  onCameras(entries: string[]): void;
}

/** The talk of a list of cameras, whether its tiles show video or snapshots. */
export function useCameraList({ delay, onAsk, onCameras }: Options) {
  const nowCmd = useEntry("$CAMERAMODE").command;
  /** None before it was read. */
  const format = ref<string>();
  /** What the recorder holds: the video format, then the camera entries. */
  let allCmd: string[] = [];

  const page = useDevicePage({
    queries(isOpening) {
      onAsk?.(isOpening);
      return [[nowCmd, isOpening ? delay : 0]];
    },
    replies: {
      $CAMERAMODE(fields) {
        const read = readCameraMode(fields);
        if (!read) return false;
        allCmd = read;
        format.value = read[0] ?? "";
        onCameras(read.slice(1));
      },
    },
    draft: () => format.value,
    save: () => (format.value === undefined ? null : cameraModeSetting(nowCmd, allCmd.with(0, format.value))),
  });

  /** Gives whether the list is left: the user may stay with what he hasn't saved. */
  async function openEditor(camera: Omit<HandedCamera, "allCmd" | "nowCmd">): Promise<boolean> {
    const isLeft = await page.mayLeave();
    if (isLeft) handOver("/CameraInfo", { ...camera, allCmd, nowCmd });
    return isLeft;
  }

  return { page, format, openEditor };
}
