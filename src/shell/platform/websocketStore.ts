import { defineStore } from "pinia";
import { markRaw } from "vue";
import { phone } from "../../phone/phone.ts";
import { recorderBehind } from "../../platform/recorder.ts";
import { type PlatformSocket, platformSocket } from "../../platform/socket.ts";
import type { QlcsLogInResponse } from "../../protocol/platform/gen/provisional_pb.ts";
import { codes, encodeLogin, type Fields } from "../../protocol/platform/messages.ts";
import { discoverFunctions } from "./discovery.ts";

export type LoginReply = Partial<Fields<QlcsLogInResponse>>;
type OnLogin = (reply: LoginReply) => void;

function createRecorder(socket: PlatformSocket) {
  const recorder = recorderBehind(socket, () => useWebsocketStore().deviceId);
  discoverFunctions(socket, recorder.query);
  socket.on(codes.logInReply, (reply) => useWebsocketStore().onLogin?.(reply));
  return recorder;
}

/** How long a cut connection may take to be noticed and opened anew, in ms. */
const CUT_NOTICED = 5000;

/** The platform's command socket. It is one for all sessions: what listens to it stays through every login. */
export const useWebsocketStore = defineStore("websocket", {
  state: () => {
    const socketTask = markRaw(platformSocket((url) => phone.network.socket(url)));
    return {
      socketTask,
      /** The chosen vehicle's recorder. */
      recorder: markRaw(createRecorder(socketTask)),
      wsUrl: "",
      /** The chosen vehicle. */
      deviceId: "",
      /** Hears the answer to the login, also after each new connection. */
      onLogin: undefined as OnLogin | undefined,
    };
  },
  actions: {
    init({ url, user, onLogin }: { url: string; user: Parameters<typeof encodeLogin>[0]; onLogin?: OnLogin }) {
      this.onLogin = onLogin;
      this.wsUrl = url;
      this.socketTask.open(url, encodeLogin(user));
    },
    send(frame: Uint8Array) {
      this.socketTask.send(frame);
    },
    close() {
      this.socketTask.close();
    },
    /**
     * Sends the chosen vehicle a setting; without a connection as soon as there is one. One that was just cut may still
     * pass for open: then it is sent again.
     */
    setOnceConnected(text: string) {
      const { socketTask, recorder, deviceId } = this;
      const stop = socketTask.on(codes.logInReply, () => {
        stop();
        recorder.set(text, undefined, deviceId);
      });
      if (!socketTask.connected) return;
      recorder.set(text);
      setTimeout(stop, CUT_NOTICED);
    },
    SET_DEVICE_ID(deviceId: string) {
      const isOther = deviceId !== this.deviceId;
      const owes = isOther && this.recorder.owes();
      this.deviceId = deviceId;
      if (owes) this.socketTask.renew();
    },
  },
});
