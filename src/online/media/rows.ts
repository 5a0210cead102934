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

/** A reply counts the years from 2000. */
const timeText = ([year = 0, month = 1, ...rest]: number[]) =>
  formatDate("yyyy-MM-dd hh:mm:ss", new Date(2000 + year, month - 1, ...rest));

export function rowOf(file: MediaFileInfo): MediaRow {
  const { logicalChannel, streamType, avType, fileName, filePath, ftpServerId } = file;
  const span = { startTime: timeText(file.startTime), endTime: timeText(file.endTime) };
  const shown = { fileSize: MediaUtils.bytesToFileSize(file), videoTime: MediaUtils.dateTimeFormat(span) };
  return { logicalChannel, streamType, avType, fileName, filePath, ftpServerId, ...span, ...shown };
}
