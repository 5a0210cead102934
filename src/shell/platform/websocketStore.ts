import { defineStore } from "pinia";
import { markRaw } from "vue";
import { phone } from "../../phone/phone.ts";
import { codes, encodeLogin } from "../../protocol/platform/messages.ts";
import { platformSocket } from "../../protocol/platform/socket.ts";
import { discoverFunctions } from "./discovery.ts";
import { useUserStore } from "./userStore.ts";

function createSocket() {
  const socket = platformSocket((url) => phone.network.socket(url));
  socket.on(codes.logInReply, (reply) => useUserStore().setGuid(reply));
  discoverFunctions(socket);
  return socket;
}

/** The platform's command socket. It is one for all sessions: what listens to it stays through every login. */
export const useWebsocketStore = defineStore("websocket", {
  state: () => ({
    socketTask: markRaw(createSocket()),
    wsUrl: "",
    /** The chosen vehicle's recorder, which gets the queries for its function list. */
    deviceId: "",
  }),
  actions: {
    init({ url, user }: { url: string; user: Parameters<typeof encodeLogin>[0] }) {
      this.wsUrl = url;
      this.socketTask.open(url, encodeLogin(user));
    },
    send(frame: Uint8Array) {
      this.socketTask.send(frame);
    },
    close() {
      this.socketTask.close();
    },
    SET_DEVICE_ID(deviceId: string) {
      this.deviceId = deviceId;
    },
  },
});
