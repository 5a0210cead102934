/*
 * Carries out the tool's requests by looking up a handler under the event's id and giving it the
 * event's data. Handlers change the vehicle store, ask the platform, or use Bluetooth and the
 * position; the last two answer the page through `call`.
 */
import { phone } from "../../phone/phone.ts";
import type { Call, OtherEvent, OtherEvents } from "../../protocol/host.ts";
import { tell } from "../kit/outcome.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { useCarStore } from "../platform/carStore.ts";
import { useUserStore } from "../platform/userStore.ts";
import { PrintLog } from "../storage/printLog.ts";
import { t } from "../texts.ts";
import { positionFailure, readPosition } from "./position.ts";

/** What the device tool asks of the shell besides commands, video and files. */
export function otherEvents(call: Call): (event: OtherEvent) => void {
  const car = useCarStore();
  const { bridge } = useTcpStore();

  const events: { [Id in keyof OtherEvents]: (data: OtherEvents[Id]) => void } = {
    // Replaces the id alone; the other device data stays.
    1: ({ deviceId }) => car.setDeviceData({ ...car.deviceData, deviceId }),
    2: ({ cmds }) => car.SET_IC_INFO(cmds),
    /** The recorder was registered anew, so the platform reads its vehicles again. */
    3: async () => {
      const { ip, port } = useUserStore().serverInfo;
      const { done } = phone.network.request({ url: `${ip}:${port}/UserDbUpdateEnd`, method: "GET" });
      // Both outcomes end in the log, so a failed request neither rejects nor reaches the page.
      await done.then(
        ({ statusCode }) => PrintLog.log("UserDbUpdateEnd", statusCode),
        (failure) => PrintLog.warn("UserDbUpdateEnd", failure),
      );
    },
    4: ({ type }) => {
      if (type !== 1) return bridge.endBluetooth();
      bridge.startBluetooth({}, ({ body }) => {
        // A body of "a,b" becomes `["a","b"]`. An empty one gives `[]`, where splitting it would
        // give one empty entry.
        call("callJSResult_getBlueTooth", 200, JSON.stringify(body ? body.split(",") : []));
      });
    },
    5: async () => {
      const position = await readPosition();
      // On failure only the user is told; the page gets no call.
      if (position.code !== 200) return tell(positionFailure(position.errMsg));
      const { latitude, longitude } = position;
      tell(t("host.position", { latitude, longitude }));
      call("callJSResult_getLocation", latitude, longitude);
    },
  };
  // An id without a handler is ignored, and asynchronous handlers are not awaited.
  return ({ eventId, data }) => (events[eventId] as ((data: object) => void) | undefined)?.(data);
}
