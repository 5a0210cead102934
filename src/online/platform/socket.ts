import { showDialog } from "vant";
import { onScopeDispose, watch } from "vue";
import { type PlatformSocket, platformSocket } from "../../platform/socket.ts";
import { isSecure } from "../../protocol/platform/address.ts";
import { FAULTS } from "../../protocol/platform/errorMessage.ts";
import { codes, encodeLogin } from "../../protocol/platform/messages.ts";
import { pageSettings } from "../host/receiver.ts";
import { type LoginRecord, useOnlineUserStore } from "../host/userStore.ts";
import { locale, t } from "../texts/catalogue.ts";
import { network } from "./network.ts";

const RETRY = 3000;

/** Connections that the platform has ended since the last login. */
let ended = 0;

/** Nothing more can be asked in this page. */
const tellEnd = () => void showDialog({ message: t("common.netDisconnect"), confirmButtonText: t("common.confirm") });

/** A connection that failed comes back by itself, however long that takes. One that the platform ends again doesn't. */
function retryAfter(loss: "cut" | "closed") {
  if (loss === "cut" || ended++ !== pageSettings.wsReconnectMax) return RETRY;
  tellEnd();
}

/** This application's own session with the platform, beside the shell's. */
export const socket = platformSocket((url) => network().socket(url), retryAfter);

socket.on(codes.logInReply, ({ sessionId, serverInfoResp = [], token }) => {
  if (!sessionId) return;
  ended = 0;
  const user = useOnlineUserStore();
  user.takeSession({ sessionId, token });
  user.serverList = serverInfoResp;
});

socket.on(codes.error, ({ requestCmdId, errCode = 0 }) => {
  if (requestCmdId !== codes.logIn || FAULTS.includes(errCode)) return;
  useOnlineUserStore().endSession();
  tellEnd();
});

export const socketAddress = ({ ip, port }: LoginRecord) =>
  `${isSecure(port) ? "wss" : "ws"}://${ip.replace(/^\w+:\/\//, "")}:${port}/ws`;

export function loginPlatformSocket({ httpInfo }: { httpInfo: LoginRecord }) {
  const { username, password, loginType } = httpInfo;
  const secret = loginType ? { encryptedPwd: password } : { userPassword: password };
  ended = 0;
  socket.open(socketAddress(httpInfo), encodeLogin({ userName: username, ...secret, lang: locale.value }));
}

/** Takes the replies of one code for as long as the calling component lives. */
export const useSocketReply: PlatformSocket["on"] = (code, handler) => {
  const off = socket.on(code, handler);
  onScopeDispose(off);
  return off;
};

/** Runs as soon as the platform can be asked, unless the calling component has gone by then. */
export function onLoggedIn(run: () => void) {
  const user = useOnlineUserStore();
  if (user.isLoggedIn) run();
  else watch(() => user.isLoggedIn, run, { once: true });
}
