import { phone } from "../../phone/phone.ts";
import { services } from "../../protocol/platform/services.ts";
import { streamStops } from "../../ui/streamStops.ts";
import { useCarStore } from "../platform/carStore.ts";
import { closeVideoStream } from "../platform/services.ts";
import { useUserStore } from "../platform/userStore.ts";

/** The errors of a request that nobody has answered: not even a server in front of the platform. */
const SILENCE = [996, 999];
const stops = streamStops();
const chosenDevice = () => useCarStore().deviceData.deviceId ?? "";

/** Ends the live pictures of the chosen vehicle that a page has left open. */
export function stopLivePictures(open: { channel: number }[]) {
  const user = useUserStore();
  const { account } = user;
  const deviceId = chosenDevice();
  for (const { channel } of open) {
    const request = { deviceId, channelArray: [channel], controlCommand: 0, stopAVType: 0 };
    stops.send(deviceId, [channel], async () => {
      if (account !== user.account) return true;
      // What the page has just asked for may reach the platform behind this stop, and then needs another one.
      const wereAsked = phone.network.requestsTo(services.startPreviewDeviceVideoV2.url);
      const { errCode = 0 } = await closeVideoStream(request);
      return !SILENCE.includes(errCode) && !user.coming && !(await wereAsked);
    });
  }
}

/** The chosen vehicle's pictures are asked for again: a stop that is still to be sent would end them. */
export const keepLivePictures = () => stops.giveUp(chosenDevice());
