import { codes, encodeTextSend } from "../../protocol/platform/messages.ts";
import type { PlatformSocket } from "../../protocol/platform/socket.ts";
import { uniformMsg } from "../kit/messages.ts";
import { useTcpStore } from "../link/tcpStore.ts";

/** What follows the list of functions, with the delay in ms. The answer to the last query ends the reading. */
const QUERIES = [
  ["$IOSIGNALTYPEV3", 0],
  ["$UARTSET", 500],
  ["$SYSTEMINFO", 1500],
] as const;

/** Learns the chosen vehicle's functions from the text replies that pass by. */
export function discoverFunctions(socket: PlatformSocket, chosenDevice: () => string) {
  const ask = (configParam: string) => socket.send(encodeTextSend({ deviceId: chosenDevice(), configParam }));

  socket.on(codes.textReply, ({ configStr = "" }) => {
    const tcp = useTcpStore();
    if (configStr.includes("$SUPPORTFUNCTION")) {
      tcp.setSupportFunc(configStr);
      for (const [query, delay] of QUERIES) {
        if (delay) setTimeout(ask, delay, query);
        else ask(query);
      }
      return;
    }
    tcp.setSupportFuncItem(configStr);
    if (!configStr.includes("$SYSTEMINFO")) return;
    uniformMsg("hideLoading");
    tcp.setFuncListMsg(configStr);
  });
}
