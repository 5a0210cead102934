import { readUnit, unitStarts } from "../../protocol/recorder/nalUnits.ts";
import { H264, H265 } from "../../protocol/recorder/transfer.ts";
import h264 from "../clips/road.h264?url&inline";
import h265 from "../clips/road.h265?url&inline";
import { readInline } from "./inline.ts";

export const PICTURES_PER_SECOND = 25;
/** In ms. */
export const PICTURE_TIME = 1000 / PICTURES_PER_SECOND;

export interface Picture {
  data: Uint8Array;
  isKey: boolean;
}

export interface Clip {
  payloadType: number;
  /** The last leads to the first again. */
  pictures: Picture[];
}

export const mainStream: Clip = { payloadType: H265, pictures: cutPictures(readInline(h265), H265) };
export const subStream: Clip = { payloadType: H264, pictures: cutPictures(readInline(h264), H264) };

/** Cuts an Annex-B stream into pictures, each with the parameters in front of it. */
export function cutPictures(stream: Uint8Array, payloadType: number): Picture[] {
  const pictures: Picture[] = [];
  let start = 0;
  let isKey = false;
  let hasSlice = false;
  for (const unit of unitStarts(stream)) {
    const { isSlice, isFirst, isEntry } = readUnit(stream.subarray(unit, unit + 3), payloadType === H265);
    if (hasSlice && (!isSlice || isFirst)) {
      const end = startCode(stream, unit);
      pictures.push({ data: stream.subarray(start, end), isKey });
      start = end;
      isKey = false;
      hasSlice = false;
    }
    hasSlice ||= isSlice;
    isKey ||= isEntry;
  }
  if (hasSlice) pictures.push({ data: stream.subarray(start), isKey });
  return pictures;
}

/** The parameters in front of a picture, if it has some, and the picture. */
export function takeApart(picture: Uint8Array, payloadType: number): Uint8Array[] {
  for (const unit of unitStarts(picture)) {
    if (!readUnit(picture.subarray(unit, unit + 3), payloadType === H265).isSlice) continue;
    const start = startCode(picture, unit);
    return start > 0 ? [picture.subarray(0, start), picture.subarray(start)] : [picture];
  }
  return [picture];
}

/** Where the start code of a unit begins: it has three or four bytes. */
function startCode(stream: Uint8Array, unit: number) {
  return stream[unit - 4] === 0 ? unit - 4 : unit - 3;
}
