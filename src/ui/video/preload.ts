import decoderModule from "../../../decoder/dist/libffmpeg.wasm?url";
import decoderScript from "./decoder.worker.ts?worker&url";

/** Brings the decoder's files into the browser's cache, for a page that may need them in a hurry. */
export async function preloadDecoder() {
  if (!location.protocol.startsWith("http")) return;
  await Promise.all([decoderScript, decoderModule].map(async (url) => (await fetch(url)).arrayBuffer()));
}
