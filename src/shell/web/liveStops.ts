import { phone } from "../../phone/phone.ts";
import { isGatewayFault, isLoggedOut } from "../../protocol/platform/errorMessage.ts";
import { services } from "../../protocol/platform/services.ts";
import { streamStops } from "../../ui/streamStops.ts";
import { useCarStore } from "../platform/carStore.ts";
import { closeVideoStream, stopVoip } from "../platform/services.ts";
import { useUserStore } from "../platform/userStore.ts";
import { PrintLog } from "../storage/printLog.ts";

export interface Camera {
  deviceId: string;
  channel: number;
}

/** The errors of a request that nobody has answered: not even a server in front of the platform. */
const SILENCE = [996, 999];
const pictures = streamStops();
const calls = streamStops();
export const chosenDevice = () => useCarStore().deviceData.deviceId ?? "";

/** `stop` gives whether it has arrived. None leaves for another user. */
function insist(stops: typeof pictures, { deviceId, channel }: Camera, stop: () => Promise<boolean>) {
  const user = useUserStore();
  const { account } = user;
  stops.send(deviceId, [channel], async () => account !== user.account || stop());
}
/** `requestCmdId` has the status of an answer that isn't the platform's. */
async function hasArrived(reply: Promise<{ errCode?: number; requestCmdId?: number }>) {
  const user = useUserStore();
  const { httpUserInfo } = user;
  const { errCode = 0, requestCmdId } = await reply;
  const isRenewed = user.token && httpUserInfo !== user.httpUserInfo;
  const isLost = SILENCE.includes(errCode) || isGatewayFault(requestCmdId) || (isRenewed && isLoggedOut(errCode));
  return !isLost && !user.coming;
}

/** Ends the live pictures of the chosen vehicle that a page has left open. */
export function stopLivePictures(open: { channel: number }[]) {
  const deviceId = chosenDevice();
  for (const { channel } of open) {
    const request = { deviceId, channelArray: [channel], controlCommand: 0, stopAVType: 0 };
    insist(pictures, { deviceId, channel }, async () => {
      // What the page has just asked for may reach the platform behind this stop, and then needs another one.
      const wereAsked = phone.network.requestsTo(services.startPreviewDeviceVideoV2.url);
      return (await hasArrived(closeVideoStream(request))) && !(await wereAsked);
    });
  }
}

/** The chosen vehicle's pictures are asked for again: a stop that is still to be sent would end them. */
export const keepLivePictures = () => pictures.giveUp(chosenDevice());

/** Ends the voice call that a page may have left open. */
export function stopCall(camera: Camera) {
  insist(calls, camera, async () => {
    // A call that the platform has yet to answer would be opened behind the stop. If the next page has asked for it, that
    // reports its call before the next try, and the stop is given up.
    if (await phone.network.requestsTo(services.startVoip.url)) return false;
    const reply = stopVoip(camera);
    reply.catch((failure) => PrintLog.warn("兜底关闭对讲异常", failure));
    return hasArrived(reply);
  });
}

/** A call has been opened: a stop that is still to be sent would end it. */
export const keepCall = ({ deviceId, channel }: Camera) => calls.giveUp(deviceId, [channel]);
