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
  for (let index = stream.indexOf(1, 2); index >= 0; index = stream.indexOf(1, index + 1)) {
    if (stream[index - 1] !== 0 || stream[index - 2] !== 0) continue;
    const { isSlice, isFirst, isEntry } = readUnit(stream.subarray(index + 1, index + 4), payloadType);
    if (hasSlice && (!isSlice || isFirst)) {
      const end = stream[index - 3] === 0 ? index - 3 : index - 2;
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

function readUnit([first = 0, second = 0, third = 0]: Uint8Array, payloadType: number) {
  if (payloadType === H264) {
    const type = first & 0x1f;
    return { isSlice: type >= 1 && type <= 5, isFirst: second >= 0x80, isEntry: type === 5 };
  }
  const type = (first >> 1) & 0x3f;
  return { isSlice: type < 32, isFirst: third >= 0x80, isEntry: type >= 16 && type <= 21 };
}
