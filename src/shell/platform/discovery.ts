/*
 * Listens on the platform's socket and hands each text reply that carries a configStr to
 * readFunctions, which works on the recorder store.
 */
import type { recorderBehind } from "../../platform/recorder.ts";
import type { PlatformSocket } from "../../platform/socket.ts";
import { codes } from "../../protocol/platform/messages.ts";
import { uniformMsg } from "../kit/messages.ts";
import { readFunctions } from "../link/functionReading.ts";
import { useTcpStore } from "../link/tcpStore.ts";

/** Learns the chosen vehicle's functions from the text replies that pass by. */
export function discoverFunctions(socket: PlatformSocket, ask: ReturnType<typeof recorderBehind>["query"]) {
  // Made once for each call, so successive replies share one object, and with it the means to ask
  // further.
  const reading = { ask, lastQuestion: 1500, ended: () => uniformMsg("hideLoading") };
  socket.on(codes.textReply, ({ configStr }) => {
    if (configStr !== undefined) readFunctions(useTcpStore(), configStr, reading);
  });
}
