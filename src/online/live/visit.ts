import { DATA, WEBRTC_ADDRESS } from "../../protocol/platform/mediaJson.ts";
import { atMost } from "../../ui/atMost.ts";
import { LONGEST_WAIT, streamStops } from "../../ui/streamStops.ts";
import { dataOf, hasArrived, mediaApi, type Stop } from "../platform/mediaApi.ts";
import { network } from "../platform/network.ts";

const SUB_STREAM = 1;
/** Apart, as a stop ends only its own kind, and nobody should wait for another. */
const pictures = streamStops();
const sounds = streamStops();
const calls = streamStops();
/** Those that the shell and closed pages still have under way when this page asks for its first pictures or call. */
let formerStops: Promise<unknown> | undefined;
let formerCallStops: Promise<unknown> | undefined;

export interface LiveVehicle {
  deviceId: string;
  /** Absent while the page waits for its vehicle. */
  channels?: number[];
  /** Another site has opened the page with its address. */
  isEmbedded: boolean;
}

export type Visit = ReturnType<typeof createVisit>;

/** The look that has begun last. */
let newest: Pick<LiveVehicle, "deviceId"> & { hasEnded: boolean } = { deviceId: "", hasEnded: true };

/** The requests of one look at one vehicle. Once it has ended, what a late reply has opened is stopped at once. */
export function createVisit({ deviceId, channels: all = [], isEmbedded }: LiveVehicle) {
  const end = (stops: typeof pictures, channels: number[], stop: Stop) =>
    stops.send(deviceId, channels, (isDue) => hasArrived(stop, isDue));

  const visit = {
    deviceId,
    isEmbedded,
    hasEnded: false,

    playerOptions: (channel: number) => ({ deviceId, channel, streamType: SUB_STREAM, isH5: isEmbedded }),

    /** The play address of each channel, in their order; fewer or none when the platform gives no more. */
    async preview(channels: number[], dataType: number): Promise<(string | undefined)[]> {
      const request = { deviceId, dataType, playFormat: WEBRTC_ADDRESS, streamType: SUB_STREAM };
      formerStops ??= atMost(LONGEST_WAIT, network().requestsTo("StopPreviewDeviceVideo"));
      const earlier = dataType === DATA.audio ? [pictures, sounds] : [pictures];
      await Promise.all([formerStops, ...earlier.map((stops) => stops.arrived(deviceId, channels))]);
      if (visit.hasEnded) return [];
      const elements = isEmbedded
        ? dataOf(await mediaApi.previewVideo({ ...request, channels }))?.videos
        : (await mediaApi.startPreviewDeviceVideoV2({ ...request, channelArray: channels }))?.previewRespArray;
      if (!visit.hasEnded) return Array.isArray(elements) ? elements.map((element) => element?.playUrl) : [];
      // These streams are the next look's now, if that is at the same vehicle.
      if (!newest.hasEnded && newest.deviceId === deviceId) return [];
      visit.stop(channels, dataType === DATA.audio ? DATA.audio : DATA.all);
      return [];
    },

    /** By the service that has opened the streams: another site's page has a token, but no login for the other one. */
    stop: (channels: number[], dataType: number) =>
      end(dataType === DATA.audio ? sounds : pictures, channels, () =>
        isEmbedded
          ? mediaApi.closePreviewVideo({ deviceId, channels, streamType: SUB_STREAM, dataType: dataType || DATA.video })
          : mediaApi.stopPreviewDeviceVideoV2({ deviceId, channelArray: channels, dataType }),
      ),
    stopListening: (channel: number) => visit.stop(isEmbedded ? all : [channel], DATA.audio),

    async startVoip(channel: number) {
      formerCallStops ??= atMost(LONGEST_WAIT, network().requestsTo("StopVoip"));
      await Promise.all([formerCallStops, calls.arrived(deviceId, [channel])]);
      return visit.hasEnded ? undefined : mediaApi.startVoip({ deviceId, channel });
    },
    stopVoip: (channel: number) => end(calls, [channel], () => mediaApi.stopVoip({ deviceId, channel })),
  };
  newest = visit;
  return visit;
}
