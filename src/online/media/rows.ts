import type { MediaFileInfo } from "../../protocol/platform/gen/platform_pb.ts";
import { formatDate } from "../kit/dates.ts";
import { MediaUtils } from "../kit/mediaUtils.ts";
import type { Span } from "../kit/span.ts";

/** A recording or a picture of the list. */
export interface MediaRow extends Span {
  logicalChannel: number;
  streamType?: number;
  avType?: number;
  /** As it is shown. */
  fileSize?: string;
  videoTime?: string;
  fileName?: string;
  filePath?: string;
  ftpServerId?: number;
  /** Only a picture on the picture server has these two. */
  deviceId?: string;
  IONumber?: number;
}

/** A reply counts the years from 2000, a request from 0. */
const timeText = ([year = 0, month = 1, ...rest]: number[]) =>
  formatDate("yyyy-MM-dd hh:mm:ss", new Date(2000 + (year % 2000), month - 1, ...rest));

export function rowOf(file: MediaFileInfo): MediaRow {
  const { logicalChannel, streamType, avType, fileName, filePath, ftpServerId } = file;
  const span = { startTime: timeText(file.startTime), endTime: timeText(file.endTime) };
  const shown = { fileSize: MediaUtils.bytesToFileSize(file), videoTime: MediaUtils.dateTimeFormat(span) };
  return { logicalChannel, streamType, avType, fileName, filePath, ftpServerId, ...span, ...shown };
}

interface Asked {
  logicalChannel: number[];
  startTime: number[];
  endTime: number[];
}

/** Whether a recorder's file answers a search: a list may belong to an earlier one. */
export function answers({ logicalChannel: [channel], startTime, endTime }: Asked, file: MediaFileInfo): boolean {
  const isInTime = timeText(file.endTime) >= timeText(startTime) && timeText(file.startTime) <= timeText(endTime);
  return isInTime && (!channel || file.logicalChannel === channel);
}
