import type { Off } from "../../phone/phone.ts";
import type { SetResult } from "../../protocol/host.ts";
import { codes, encodeDeviceSend, encodeTextSend } from "../../protocol/platform/messages.ts";
import { useCarStore } from "./carStore.ts";
import { useWebsocketStore } from "./websocketStore.ts";

const deviceId = () => useCarStore().deviceData.deviceId ?? "";

/** Asks the chosen vehicle's recorder through the platform. */
export function sendQuery(command: string) {
  useWebsocketStore().send(encodeTextSend({ deviceId: deviceId(), configParam: command }));
}

/** Changes a setting of the chosen vehicle's recorder through the platform. */
export function sendSetting(command: string) {
  const textIssuedCont = [{ deviceId: deviceId(), textMark: [3], textContent: command }];
  useWebsocketStore().send(encodeDeviceSend({ textIssuedCont }));
}

/** Hears what recorders answer through the platform. */
export function onPlatformAnswer(on: { text(text: string): void; result(result: SetResult): void }): Off {
  const { socketTask } = useWebsocketStore();
  const ends = [
    socketTask.on(codes.textReply, ({ configStr }) => {
      if (configStr !== undefined) on.text(configStr);
    }),
    socketTask.on(codes.setResult, ({ result }) => {
      if (result !== undefined) on.result(result === 0 ? "Success" : "Fail");
    }),
  ];
  return () => {
    for (const end of ends) end();
  };
}
