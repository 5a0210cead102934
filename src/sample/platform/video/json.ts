import dayjs from "dayjs";
import { FLV_ADDRESS, type MediaJson } from "../../../protocol/platform/mediaJson.ts";
import { mediaJsonServices } from "../../../protocol/platform/services.ts";
import type { Platform } from "../answers.ts";
import type { SampleUser } from "../users.ts";
import { camerasOf, KINDS, previewKind } from "./access.ts";
import type { StreamKind } from "./streamServer.ts";

type Answers = {
  [Name in keyof MediaJson]: (request: MediaJson[Name][0], user: SampleUser) => MediaJson[Name][1] | undefined;
};

/** The answer of the media service with JSON at a path. */
export function videoJsonAnswer(platform: Platform, path: string) {
  const play = (user: SampleUser, request: MediaJson["previewVideo"][0], kind: StreamKind) => ({
    videos: request.channels.map((channel) => {
      const { playUrl, flvUrl } = camerasOf(platform, user, request.deviceId).open(channel, kind);
      return { channel, playUrl: request.playFormat === FLV_ADDRESS ? flvUrl : playUrl };
    }),
  });

  const answers: Answers = {
    previewVideo: (request, user) => play(user, request, previewKind(request.dataType)),
    closePreviewVideo: ({ deviceId, channels, dataType }, user) =>
      camerasOf(platform, user, deviceId).stop(channels, KINDS[dataType]),
    playback: (request, user) => play(user, request, "playback"),

    createDownloadTask({ deviceId, channels, startTime, downloadFileFormat }, user) {
      const { isAllowed, isOnline } = camerasOf(platform, user, deviceId);
      if (!isAllowed) return undefined;
      const name = (channel: number) => `${deviceId}-CH${channel}-${dayjs.unix(startTime).format("YYYYMMDD-HHmmss")}`;
      return { taskIds: channels.map((one) => platform.uploads.begin(name(one), downloadFileFormat, isOnline)) };
    },
    getDownloadStatus: ({ taskIds }) => ({ downloadingMediaInfos: taskIds.map((id) => platform.uploads.status(id)) }),
    stopDownloadTask: ({ taskId = "" }) => (platform.uploads.stop(taskId) ? {} : undefined),
  };

  const [name] = Object.entries(mediaJsonServices).find(([, url]) => url === path) ?? [];
  return Reflect.get(answers, String(name)) as ((request: object, user: SampleUser) => object | undefined) | undefined;
}
