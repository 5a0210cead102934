import type { PreviewDevicePictureRequest } from "../../../protocol/platform/gen/provisional_pb.ts";
import type { Answers, Platform, VideoName } from "../answers.ts";
import type { SampleUser } from "../users.ts";
import { camerasOf, KINDS, previewKind } from "./access.ts";
import { FTP_SERVER, findPictures, findStoredVideos, pictureDays, pictureOf, picturesOfDay } from "./library.ts";

/** The media services with Protocol Buffers messages. */
export function videoAnswers(platform: Platform): Answers<VideoName, [user: SampleUser]> {
  const cameras = (user: SampleUser, deviceId: string) => camerasOf(platform, user, deviceId);
  const { pictures } = platform.uploads;

  /** A recorder's picture is there only after it has been uploaded. */
  function showPicture({ deviceId, channel, pictureTime }: PreviewDevicePictureRequest, user: SampleUser) {
    const isThere = cameras(user, deviceId).isAllowed && pictures.has(`${deviceId} ${channel} ${pictureTime}`);
    return { pictureInfoArray: isThere ? [{ pictureContent: pictureOf(channel) }] : [] };
  }

  return {
    startPreviewDeviceVideoV2: ({ deviceId, channelArray, dataType }, user) => ({
      previewRespArray: channelArray.map((channel) => cameras(user, deviceId).open(channel, previewKind(dataType))),
    }),
    stopPreviewDeviceVideoV2: ({ deviceId, channelArray, dataType }, user) =>
      cameras(user, deviceId).stop(channelArray, KINDS[dataType]),
    closeVideoStream: ({ deviceId, channelArray, stopAVType }, user) =>
      cameras(user, deviceId).stop(channelArray, KINDS[stopAVType]),
    startVoip: ({ deviceId, channel }, user) => cameras(user, deviceId).open(channel, "talk"),
    stopVoip: ({ deviceId, channel }, user) => cameras(user, deviceId).stop([channel], ["talk"]),

    startPlayBackDeviceVideo: ({ deviceId, channelArray }, user) => ({
      previewRespArray: channelArray.map((channel) => cameras(user, deviceId).open(channel, "playback")),
    }),
    startPlayBackFtpServerFileByWebrtc: ({ strDeviceId, nChn }, user) =>
      cameras(user, strDeviceId).open(nChn, "playback", true),
    controlPlayBackDeviceVideo: ({ deviceId, channelArray }, user) =>
      cameras(user, deviceId).stop(channelArray, ["playback"]),

    searchDeviceMediaFileList: (request, user) => ({
      mediaFileLists: cameras(user, request.deviceId).isOnline ? findPictures(request) : [],
    }),
    searchStoreServerMediaFiles: (request, user) => ({
      mediaFileLists: cameras(user, request.deviceId).isAllowed ? findStoredVideos(request) : [],
    }),
    startDownloadDeviceMediaFileV2({ deviceIdArray: [deviceId = ""], channelArray: [channel], startTime }, user) {
      if (!cameras(user, deviceId).isOnline) return {};
      pictures.add(`${deviceId} ${channel} ${startTime}`);
      return { setResult: 200 };
    },
    previewDownloadPicture: showPicture,
    previewDownloadPictureV2: showPicture,

    searchFtpServerList: () => ({ ftpServerArray: [FTP_SERVER] }),
    searchFtpPictureDays: ({ deviceId, searchTime }, user) => ({
      pictureDays: cameras(user, deviceId).isAllowed ? pictureDays(searchTime) : [],
    }),
    searchFtpOneDayPicture: ({ deviceId, searchTime }, user) => ({
      picturesArray: cameras(user, deviceId).isAllowed ? picturesOfDay(searchTime) : [],
    }),
    searchFtpPicturesContent({ deviceId, ioNumber: [avChannel = 0] }, user) {
      const picture = cameras(user, deviceId).isAllowed && pictureOf(avChannel);
      const file = { fileContent: `data:image/jpeg;base64,${picture}` };
      return { picturesArray: picture ? [{ avChannel, picturesArray: [file] }] : [] };
    },
  };
}
