import type { InitMessage } from "../protocol/host.ts";
import { codes } from "../protocol/platform/messages.ts";
import { useOnlineAppStore } from "./host/appStore.ts";
import { hostCallbacks } from "./host/callbacks.ts";
import { useOnlineCarStore } from "./host/carStore.ts";
import { useOnlineUserStore } from "./host/userStore.ts";
import { closeToast } from "./kit/toasts.ts";
import { loginPlatformSocket, socketAddress } from "./platform/socket.ts";

/** Takes a message of the shell or, with the source "h5", of the page that embeds this one. */
export function handleAppMessage({ code, body }: { code?: unknown; body?: object }, source?: "h5") {
  if (!body) return;
  const { text = "" } = body as { text?: string };
  if (code === 60000) takeInitMessage(body as InitMessage["body"], source);
  else if (Number(code) === codes.textReply) hostCallbacks.callJSResult?.(text);
  else if (Number(code) === codes.setResult) hostCallbacks.callJSResult_Status?.(text);
}

function takeInitMessage(body: InitMessage["body"], source?: "h5") {
  const user = useOnlineUserStore();
  const app = useOnlineAppStore();
  const car = useOnlineCarStore();
  closeToast();
  if (car.deviceData.deviceId && user.serverList.length > 0) return;

  /** What the message leaves out keeps its default. */
  const copy = (store: object, keys: (keyof typeof body)[]) => {
    for (const key of keys) Reflect.set(store, key, body[key] ?? Reflect.get(store, key));
  };
  copy(user, ["httpUserInfo", "serverInfo", "appType", "httpInfo"]);
  copy(user, ["collectInfo", "searchList", "rootNode", "allTreeNode"]);
  copy(app, ["deviceInfo", "permitData", "permitAllData", "versionType", "commonOpen", "defaultStyle"]);
  copy(car, ["deviceData"]);
  // A page that was loaded anew has its first address still, and that of another site's page may name no vehicle.
  car.deviceId = car.deviceData.deviceId || car.deviceId;

  user.loginWsUrl = socketAddress(user.httpInfo);
  if (source === "h5") {
    user.appType = "h5";
    app.deviceInfo.platform = "h5";
  }
  const style = app.permitAllData.style?.app;
  app.defaultMap = style?.defaultMap ?? (style || app.locale === "zh" ? "amap" : "google");
  loginPlatformSocket(user);
}
