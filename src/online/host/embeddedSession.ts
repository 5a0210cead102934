import { RequestServerType } from "../../protocol/platform/gen/platform_pb.ts";
import { getUrlQuery } from "./startQuery.ts";
import { type ServerRecord, useOnlineUserStore } from "./userStore.ts";

/** For a page that another site opens with all it needs in the address: takes the session, gives what to show. */
export function takeEmbeddedSession() {
  const [ip = "", port = "", username = ""] = ["ip", "port", "username"].map(getUrlQuery);
  const user = useOnlineUserStore();
  const serverType = RequestServerType.ReqServerUserManage;
  user.serverList = [{ serverInnerIp: "", serverIp: ip, serverPort: Number(port), serverType } as ServerRecord];
  user.token = getUrlQuery("token");
  Object.assign(user.httpUserInfo, { name: username, userName: username });
  const chnList = getUrlQuery("nChnList").split(",").filter(Boolean).map(Number);
  return { ip, port, deviceId: getUrlQuery("deviceId"), chnList };
}
