// No application imports this.

import { downloadRequest, downloadResponse } from "../../../ui/video/messages.ts";

/** `s` and `e` are the first and the last byte. */
export type DownloaderRequest =
  | { t: typeof downloadRequest.kGetFileInfoReq; u: string }
  | { t: typeof downloadRequest.kDownloadFileReq; u: string; s: number; e: number };

export type DownloaderResponse =
  /** Size and HTTP status. */
  | { t: typeof downloadResponse.kGetFileInfoRsp; i: { sz: number; st: number } }
  | { t: typeof downloadResponse.kFileData; d: Uint8Array<ArrayBuffer>; s: number; e: number };

/** A file's size, or a range of it. A range that isn't delivered is answered with the server's status. */
export async function download(request: DownloaderRequest): Promise<DownloaderResponse> {
  const isRange = request.t === downloadRequest.kDownloadFileReq;
  const reply = await fetch(
    request.u,
    isRange ? { headers: { Range: `bytes=${request.s}-${request.e}` } } : { method: "HEAD" },
  ).catch(() => Response.error());
  if (isRange && reply.status === 206)
    return { t: downloadResponse.kFileData, d: new Uint8Array(await reply.arrayBuffer()), s: request.s, e: request.e };
  // To a request for a range, 200 means that the server has none.
  const st = isRange && reply.ok ? 416 : reply.status;
  return { t: downloadResponse.kGetFileInfoRsp, i: { sz: Number(reply.headers.get("Content-Length")), st } };
}
