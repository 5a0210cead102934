import { phone } from "../../phone/phone.ts";
import { platformServices } from "../../protocol/platform/client.ts";
import type { Connection } from "../../protocol/platform/http.ts";
import { settings } from "../edition/settings.ts";
import { useUserStore } from "./userStore.ts";

export interface DeviceNode {
  maxChn?: number;
  current?: { nodeName: string; nodeId: number };
  deviceName?: string;
  companyName?: string;
  deviceState?: number;
  deviceInAlarm?: number;
  deviceAccState?: number;
  deviceLowPower?: number;
  deviceIsLocated?: number;
}

/** A company whose installation orders the user may work on. */
export interface SetupCompany {
  id: number;
  name: string;
}

export interface SetupOrder {
  uid: string;
  name: string;
  templateUid: string;
}

/** The platform as the user is logged in to it at this moment. */
function connection(): Connection {
  const user = useUserStore();
  const { httpUserInfo, token, expiry, permitReq, serverInfo, turn } = user;
  return {
    http: phone.network,
    session: {
      httpUserInfo,
      token,
      expiry,
      permitReq,
      // A late reply must not bring back a session that has ended.
      setToken: (renewed) => turn === user.turn && user.setToken(renewed),
    },
    base(serverType) {
      if (serverInfo.ip) return `${serverInfo.ip}:${serverInfo.port}/`;
      return serverType ? `http://${settings.platformAddress}:7050/` : `https://${settings.platformAddress}:8365/`;
    },
  };
}

type Services = ReturnType<typeof platformServices>;

/** Every service of the platform, for the user who is logged in when it is called. */
export const {
  Login,
  getTokenPwd,
  getCarTree,
  getTreeInfo,
  getTreeNodeChildData,
  searchDevice,
  searchDevicesByCondition,
  SearchDevicesBySn,
  getDeviceDetail,
  getDeviceLastGpsCache,
  closeVideoStream,
  stopVoip,
  installLogin,
  getRegister,
  getCompanyList,
  getNoticePersonally,
  uploadSingleChunkFile,
  getUserInfo,
  setUserInfo,
  getInfo,
  createDriver,
  uploadDriverImage,
} = new Proxy({} as Services, {
  get:
    (_, name) =>
    (...request: unknown[]) =>
      Reflect.get(platformServices(connection()), name)(...request),
});
