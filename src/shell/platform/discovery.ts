import type { PlatformSocket } from "../../platform/socket.ts";
import { codes, encodeTextSend } from "../../protocol/platform/messages.ts";
import { uniformMsg } from "../kit/messages.ts";
import { readFunctions } from "../link/functionReading.ts";
import { useTcpStore } from "../link/tcpStore.ts";

/** Learns the chosen vehicle's functions from the text replies that pass by. */
export function discoverFunctions(socket: PlatformSocket, chosenDevice: () => string) {
  const ask = (configParam: string) => socket.send(encodeTextSend({ deviceId: chosenDevice(), configParam }));

  socket.on(codes.textReply, ({ configStr = "" }) => {
    readFunctions(useTcpStore(), configStr, { ask, lastQuestion: 1500, ended: () => uniformMsg("hideLoading") });
  });
}
