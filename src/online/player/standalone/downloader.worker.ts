// No application imports this.

import { type DownloaderRequest, download } from "./downloader.ts";

addEventListener("message", async ({ data }: MessageEvent<DownloaderRequest>) => {
  const answer = await download(data);
  // The bytes are moved, not copied; an answer without bytes has nothing to move.
  postMessage(answer, { transfer: "d" in answer ? [answer.d.buffer] : [] });
});
