/*
 * Gives bare TCP, as client and as server, over the companion link. Received bytes reach the
 * callback as hex text, and a new connect or bind first ends the watch of the one before.
 */
import { bytesToHex } from "../../protocol/recorder/hex.ts";
import type { Off, RawTcp } from "../phone.ts";
import type { CompanionLink } from "./companionLink.ts";

export function createRawTcp(link: CompanionLink): RawTcp {
  let endClient: Off | undefined;
  let endServer: Off | undefined;
  return {
    connect({ ip, port }, callback) {
      endClient?.();
      endClient = link.watch(
        "rawConnect",
        { ip, port: Number(port) },
        { event: callback, bytes: ({ bytes }) => callback({ receivedHexMsg: bytesToHex(bytes) }) },
      );
    },
    bind({ port }, callback) {
      endServer?.();
      endServer = link.watch(
        "rawBind",
        { port },
        { event: callback, bytes: ({ bytes }) => callback({ code: 4, data: bytesToHex(bytes) }) },
      );
    },
    disconnect(callback) {
      // The callback runs at once, without waiting for the companion to confirm.
      link.send("rawDisconnect");
      callback();
    },
    unbind(callback) {
      link.send("rawUnbind");
      callback();
    },
  };
}
