import { DATA } from "../../../protocol/platform/mediaJson.ts";
import type { Platform } from "../answers.ts";
import { mayWatch, type SampleUser, sees } from "../users.ts";
import type { StreamKind } from "./streamServer.ts";

/** What a request to stop ends, by its `dataType`. */
export const KINDS: Record<number, StreamKind[]> = {
  [DATA.all]: ["video", "listening"],
  [DATA.video]: ["video"],
  [DATA.talk]: ["talk"],
  [DATA.audio]: ["listening"],
};

export const previewKind = (dataType: number): StreamKind => (dataType === DATA.audio ? "listening" : "video");

/** The cameras of one vehicle, as far as a user may watch them. */
export function camerasOf(platform: Platform, user: SampleUser, deviceId: string) {
  const { userName } = user;
  const vehicle = platform.vehicles.find((known) => known.deviceId === deviceId && sees(user, known) && mayWatch(user));
  return {
    isAllowed: vehicle !== undefined,
    isOnline: vehicle?.online ?? false,

    /** Without addresses for a channel that can't be had. Only what is stored on a server needs no recorder. */
    open(channel: number, kind: StreamKind, isStored = false) {
      const exists = vehicle && (vehicle.online || isStored) && channel >= 1 && channel <= vehicle.channels;
      const addresses = exists && platform.streams.open({ userName, deviceId, channel, kind, isH265: vehicle.isH265 });
      return { deviceId, channel, ...addresses };
    },

    /** No channels stand for all. */
    stop(channels: number[], kinds: StreamKind[] = []) {
      platform.streams.stop(
        (stream) =>
          stream.userName === userName &&
          stream.deviceId === deviceId &&
          kinds.includes(stream.kind) &&
          (channels.length === 0 || channels.includes(stream.channel)),
      );
      return { setResult: 200 };
    },
  };
}
