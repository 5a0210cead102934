import { phone } from "../../phone/phone.ts";
import { atMost } from "../../ui/atMost.ts";
import { LONGEST_WAIT, streamStops } from "../../ui/streamStops.ts";
import { hasNoAnswer } from "../kit/errorTexts.ts";
import { useCarStore } from "../platform/carStore.ts";
import { closeVideoStream } from "../platform/services.ts";

const stops = streamStops();
const chosenDevice = () => useCarStore().deviceData.deviceId ?? "";

/** Ends the live pictures of the chosen vehicle that a page has left open. */
export function stopLivePictures(open: { channel: number }[]) {
  const deviceId = chosenDevice();
  for (const { channel } of open) {
    const request = { deviceId, channelArray: [channel], controlCommand: 0, stopAVType: 0 };
    const send = () => closeVideoStream(request).then((reply) => !hasNoAnswer(reply));
    stops.send(deviceId, [channel], send);
  }
}

/** Before the next live view of that vehicle. The application may have left stops of its own behind. */
export const livePicturesStopped = () =>
  Promise.all([stops.arrived(chosenDevice()), atMost(LONGEST_WAIT, phone.network.lastRequests())]);
