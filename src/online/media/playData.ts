import { shallowRef } from "vue";
import { PICTURES, WEBRTC_ADDRESS } from "../../protocol/platform/mediaJson.ts";
import { streamStops } from "../../ui/streamStops.ts";
import { MediaUtils } from "../kit/mediaUtils.ts";
import { hasArrived, mediaApi } from "../platform/mediaApi.ts";
import type { MediaRow } from "./rows.ts";

export interface Recording {
  playUrl?: string;
  deviceId: string;
  channel: number;
}

/** A recording, or a list that holds a picture's source; an empty list while there is nothing to show. */
export type PlayData = Recording | string[];

/** The `videoType` of the pane for each kind of search. */
export const VIDEO_TYPES = { video: 2, ftpVideo: 2, image: 3, ftpImage: 4 } as const;

const STOP = 2;
const stops = streamStops();
/** The latest stop, until it has arrived. It is repeated only while the application is open, so leaving that waits. */
export const stopUnderWay = shallowRef<Promise<unknown>>();

/** A recording starts behind the stops of those before it, which would end it too. */
export const earlierStops = (deviceId: string, { logicalChannel }: MediaRow) =>
  stops.arrived(deviceId, [logicalChannel]);

export async function startRecorderPlayback(deviceId: string, { logicalChannel, startTime, endTime }: MediaRow) {
  const reply = await mediaApi.startPlayBackDeviceVideo({
    deviceId,
    channelArray: [logicalChannel],
    dataType: 2,
    streamType: 0,
    playBackMethod: 0,
    playBackMultiple: 0,
    startTime,
    endTime,
    playFormat: WEBRTC_ADDRESS,
  });
  return reply?.previewRespArray?.[0];
}

export async function startServerPlayback(deviceId: string, row: MediaRow): Promise<Recording | undefined> {
  const reply = await mediaApi.startPlayBackFtpServerFileByWebrtc({
    strDeviceId: deviceId,
    nChn: row.logicalChannel,
    nStream: row.streamType,
    strStartTime: row.startTime,
    strEndTime: row.endTime,
    ftpServerId: row.ftpServerId,
  });
  return reply && { playUrl: reply.playUrl, deviceId, channel: row.logicalChannel };
}

/** A recording on the storage server is stopped without a channel. */
export function stopPlayback(deviceId: string, { logicalChannel }: Record<string, string>) {
  const channelArray = logicalChannel ? [Number(logicalChannel)] : [];
  const request = { deviceId, channelArray, playControlType: STOP, playBackMultiple: 0, dragTime: "" };
  const send = () => mediaApi.controlPlayBackDeviceVideo(request);
  const stop = stops.send(deviceId, channelArray, (isDue) => hasArrived(send, isDue));
  stopUnderWay.value = stop.arrived;
  stop.arrived.then(() => {
    if (stopUnderWay.value === stop.arrived) stopUnderWay.value = undefined;
  });
  return stop;
}

/** What the page that was opened last plays. */
let newest: { deviceId?: string; channel?: string; isShown(): boolean } = { isShown: () => false };

/** Gives the way to stop a recording that starts after its page was left, unless that would end the next one. */
export function lateStop(deviceId: string, recording: Record<string, string>, isShown: () => boolean) {
  const channel = recording.logicalChannel;
  newest = { deviceId, channel, isShown };
  return () => {
    const isOther = newest.deviceId !== deviceId || (channel && newest.channel && channel !== newest.channel);
    if (isOther || !newest.isShown()) stopPlayback(deviceId, recording);
  };
}

/** A picture that the platform doesn't have yet is asked of the recorder, once. */
export async function fetchRecorderPicture(
  deviceId: string,
  { logicalChannel: channel, startTime, endTime }: MediaRow,
) {
  const look = { deviceId, pictureTime: startTime, channel };
  let picture = (await mediaApi.previewDownloadPicture(look))?.pictureInfoArray?.[0];
  if (!picture) {
    const accepted = await mediaApi.startDownloadDeviceMediaFileV2({
      startTime,
      endTime,
      downloadType: PICTURES,
      channelArray: [channel],
      streamType: 0,
      storeType: 0,
      downloadFileFormat: "5",
      fileSavedPosition: "2",
      deviceIdArray: [deviceId],
    });
    picture = accepted && (await mediaApi.previewDownloadPictureV2(look))?.pictureInfoArray?.[0];
  }
  return picture && MediaUtils.base64ToBlob(`data:image/gif;base64,${picture.pictureContent}`);
}
