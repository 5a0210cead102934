import dayjs from "dayjs";
import type { GetMediaFilelistRequest } from "../../../protocol/platform/gen/media_pb.ts";
import { PICTURES } from "../../../protocol/platform/mediaJson.ts";
import { findRecordings, MAIN, SUB } from "../../recorder/recordings.ts";
import { snapshots } from "../../recorder/snapshots.ts";

const MAIN_STORAGE = 1;
const BACKUP_STORAGE = 2;
export const FTP_SERVER = { serverId: 1, ftpServerAlias: "Steppe archive" };

/** A request counts whole years, a reply and the recorder those since 2000. */
const recorderTime = ([year = 0, ...rest]: number[]) =>
  [year % 100, ...rest].map((part) => String(part).padStart(2, "0")).join("-");
const replyTime = (text: string) => text.split("-").map(Number);

/** The sample recorder's trips, as far as they have ended. */
function search(request: GetMediaFilelistRequest, streamType: number) {
  const [startTime, endTime] = [recorderTime(request.startTime), recorderTime(request.endTime)];
  const now = dayjs().format("YY-MM-DD-HH-mm-ss");
  return findRecordings({ channel: request.logicalChannel[0] ?? 0, streamType, startTime, endTime })
    .filter((recording) => recording.endTime <= now)
    .map((recording) => ({
      logicalChannel: recording.logicalChannelNumber,
      startTime: replyTime(recording.startTime),
      endTime: replyTime(recording.endTime),
      streamType: recording.streamType,
      storeType: MAIN_STORAGE,
      fileSize: recording.fileSize,
      fileName: `CH${recording.logicalChannelNumber}-${recording.startTime}.mp4`,
    }));
}

export const findVideos = (request: GetMediaFilelistRequest) =>
  request.storeType === BACKUP_STORAGE ? [] : search(request, request.streamType);

/** The storage server keeps the sub streams. */
export const findStoredVideos = (request: GetMediaFilelistRequest) =>
  (request.streamType === MAIN ? [] : search(request, SUB)).map((file) => ({
    ...file,
    filePath: `/recordings/${request.deviceId}`,
    ftpServerId: FTP_SERVER.serverId,
  }));

/** Each camera takes a picture when a recording begins. */
export const findPictures = (request: GetMediaFilelistRequest) =>
  search(request, MAIN).map(({ logicalChannel, startTime }) => ({
    logicalChannel,
    startTime,
    endTime: startTime,
    avType: PICTURES,
    streamType: MAIN,
  }));

/** The picture server keeps the last three days; `month` is "YYYY-MM". */
export const pictureDays = (month: string) =>
  [3, 2, 1].map((back) => dayjs().subtract(back, "day").format("YYYY-MM-DD")).filter((day) => day.startsWith(month));

/** One from each camera, taken when its door opened in the morning. */
export const picturesOfDay = (day: string) =>
  snapshots.map((_, index) => {
    const time = `${day} 07:1${index}:05`;
    return { startTime: time, endTime: time, AVChannel: index + 1, IONumber: index + 1 };
  });

/** A JPEG file as Base64 text. */
export const pictureOf = (channel: number) => snapshots[channel - 1]?.toString("base64");
