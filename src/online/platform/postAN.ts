import type { PlatformSocket } from "../../platform/socket.ts";
import { codes, decodeReply, encodeDeviceSend, encodeTextSend } from "../../protocol/platform/messages.ts";
import { insidePage } from "../../ui/phone.ts";
import { hostCallbacks } from "../host/callbacks.ts";
import { useOnlineCarStore } from "../host/carStore.ts";
import { useOnlineUserStore } from "../host/userStore.ts";

/** What a script of the page may publish: a socket to the platform, and that platform's address. */
const page = globalThis as unknown as { clientWs: Pick<PlatformSocket, "send">; url?: string };
const SPOKEN = 3;

/** Text commands to the chosen vehicle's recorder, over the socket that is published as `clientWs`. */
export const postAN = {
  ANSend: (_command?: string) => postAN.getCmd("$BUS"),

  ANsendSetting(send: string): false | undefined {
    if (!page.url) return void insidePage.postMessage({ target: "web_view", data: { code: 10002, send } });
    postAN.setCmd(send);
    return false;
  },

  getCmd(configParam: string) {
    page.clientWs.send(encodeTextSend({ deviceId: useOnlineCarStore().deviceId, configParam }));
  },

  setCmd(textContent: string) {
    const { deviceId } = useOnlineCarStore();
    page.clientWs.send(encodeDeviceSend({ textIssuedCont: [{ deviceId, textMark: [SPOKEN], textContent }] }));
  },

  /** For the messages of that socket. */
  getMessage({ data }: { data: ArrayBuffer | Uint8Array }): false | undefined {
    const { code, body, fault } = decodeReply(new Uint8Array(data));
    if (code === codes.heartbeat) return false;
    if (fault) return;
    const reply = body as { sessionId?: string; token?: string; configStr?: string; result?: number };
    if (code === codes.textReply) hostCallbacks.callJSResult?.(reply.configStr ?? "");
    if (code === codes.setResult) hostCallbacks.callJSResult_Status?.(reply.result ? "Fail" : "Success");
    if (code === codes.logInReply) useOnlineUserStore().takeSession(reply);
  },

  test: () => page.clientWs,
};
