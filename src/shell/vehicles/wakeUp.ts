import { codes } from "../../protocol/platform/messages.ts";
import { useCarStore } from "../platform/carStore.ts";
import { sendSetting } from "../platform/recorder.ts";
import { useWebsocketStore } from "../platform/websocketStore.ts";

const LONGEST_WAIT = 10_000;

/** Makes the chosen vehicle's recorder, now in low power, stay awake for so many minutes. Gives whether it agrees. */
export async function wakeUp(minutes: number): Promise<boolean> {
  const { socketTask } = useWebsocketStore();
  if (!socketTask.connected) return false;
  const vehicle = useCarStore().deviceData.deviceId;

  return new Promise((resolve) => {
    const end = (agrees: boolean) => {
      clearTimeout(timer);
      for (const off of offs) off();
      resolve(agrees);
    };
    const timer = setTimeout(end, LONGEST_WAIT, false);
    const offs = [
      socketTask.on(codes.setResult, ({ deviceId, result }) => {
        if (!deviceId || deviceId === vehicle) end(!result);
      }),
      socketTask.on(codes.error, ({ requestCmdId }) => {
        if (requestCmdId === codes.setText) end(false);
      }),
    ];
    sendSetting(`$WAKEUP${minutes}`);
  });
}
