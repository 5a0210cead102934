/*
 * Runs a `Decoder` in a web worker: messages from the page go in, its answers go out with their
 * memory moved rather than copied.
 */
import createDecoderModule from "../../../decoder/dist/libffmpeg.mjs";
import { Decoder, type DecoderModule } from "./decoder.ts";
import type { WorkerRequest } from "./messages.ts";

const decoder = new Decoder((message, transfer = []) => postMessage(message, { transfer }));
// Listens before the module has loaded, so that early requests reach the decoder's queue.
addEventListener("message", (event: MessageEvent<WorkerRequest>) => decoder.onMessage(event.data));

createDecoderModule().then(
  (module: DecoderModule) => decoder.onWasmLoaded(module),
  (reason: unknown) => {
    console.error("The decoder module could not be loaded:", reason);
    // Packets would pile up in a worker that stays.
    close();
  },
);
