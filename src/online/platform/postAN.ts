// No application imports this.

import { recorderBehind } from "../../platform/recorder.ts";
import { frameListeners, type PlatformSocket } from "../../platform/socket.ts";
import { codes } from "../../protocol/platform/messages.ts";
import { insidePage } from "../../ui/phone.ts";
import { hostCallbacks } from "../host/callbacks.ts";
import { useOnlineCarStore } from "../host/carStore.ts";
import { useOnlineUserStore } from "../host/userStore.ts";

/** What a script of the page may publish: a socket to the platform, and that platform's address. */
const page = globalThis as unknown as { clientWs: Pick<PlatformSocket, "send">; url?: string };

const { on, take } = frameListeners();
const socket = {
  on,
  send: (frame: Uint8Array) => page.clientWs.send(frame),
  onEnd: (run: () => void) => void on(codes.logInReply, run),
};
const recorder = recorderBehind(socket, () => useOnlineCarStore().deviceId).talk({
  text: (text) => hostCallbacks.callJSResult?.(text),
  result: (result) => hostCallbacks.callJSResult_Status?.(result),
});
on(codes.logInReply, (reply) => useOnlineUserStore().takeSession(reply));

/** Text commands to the chosen vehicle's recorder, over the socket that is published as `clientWs`. */
export const postAN = {
  ANSend: (_command?: string) => postAN.getCmd("$BUS"),

  ANsendSetting(send: string): false | undefined {
    if (!page.url) return void insidePage.postMessage({ target: "web_view", data: { code: 10002, send } });
    postAN.setCmd(send);
    return false;
  },

  getCmd: recorder.query,
  setCmd: (text: string) => recorder.set(text),

  /** For the messages of that socket. */
  getMessage: ({ data }: { data: ArrayBuffer | Uint8Array }): false | undefined =>
    take(new Uint8Array(data)) === codes.heartbeat ? false : undefined,

  test: () => page.clientWs,
};
