import type { MessageInitShape } from "@bufbuild/protobuf";
import { resBuffer } from "./frame.ts";
import { type QlcsMediaResponse, QlcsMediaResponseSchema, QlcsRealtimePreviewRequestSchema } from "./gen/media_pb.ts";
import { decodeMessage, encodeData } from "./messages.ts";

/** What a request to the media server asks for, as `nStream`. */
export const SUB_STREAM = 1;
export const ONE_PICTURE = 5;

/** The codes of frames that hold a media record. */
export const mediaCodes = [30001, 30004, 30011] as const;
/** The code with which a receiver of live video answers every frame. */
export const ACKNOWLEDGEMENT = 10000;

export type PreviewRequest = MessageInitShape<typeof QlcsRealtimePreviewRequestSchema>;

/** No record has this type, which is unsigned. */
const noMedia = { nType: -1, StreamData: undefined } as const;

/** A media server's socket, from its host and port. It speaks TLS on a port of its own where `tested` holds "8365". */
export function mediaAddress(videoUrl: string, tested: string): string | undefined {
  const [host, port] = videoUrl.split(":");
  if (!host) return undefined;
  if (tested.includes("8365")) return `wss://${host}:8366/ws`;
  return port ? `ws://${host}:${port}/ws` : undefined;
}

export const setBodyQLMediaServer = (code: number, request: PreviewRequest) =>
  encodeData(code, request, QlcsRealtimePreviewRequestSchema);

export const getHeaderVideo = (bytes: Uint8Array) => resBuffer(bytes).code;

export const getResult = (body: Uint8Array) => decodeMessage(QlcsMediaResponseSchema, body);

/** The media record of a frame; `nType` is -1 for a frame of another code, and for one that can't be read. */
export function getBodyVideo(bytes: Uint8Array): QlcsMediaResponse | typeof noMedia {
  const code = getHeaderVideo(bytes);
  if (!mediaCodes.some((known) => known === code)) return noMedia;
  try {
    return getResult(resBuffer(bytes).body);
  } catch {
    return noMedia;
  }
}
