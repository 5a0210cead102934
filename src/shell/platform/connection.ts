import { phone } from "../../phone/phone.ts";
import { platformServices } from "../../platform/client.ts";
import type { Connection } from "../../platform/http.ts";
import type { LoginServer } from "../../protocol/platform/address.ts";
import { settings } from "../edition/settings.ts";

type User = Connection["session"] & { serverInfo: Partial<LoginServer> };

/** The services of the platform as the user is logged in to it at this moment. */
export function servicesFor(user: User, options: Partial<Pick<Connection, "http" | "onExpired">> = {}) {
  const { httpUserInfo, token, expiry, permitReq, serverInfo } = user;
  return platformServices({
    http: phone.network,
    session: {
      httpUserInfo,
      token,
      expiry,
      permitReq,
      // A late reply must not bring back a session that has ended.
      setToken: (renewed) => httpUserInfo === user.httpUserInfo && user.setToken(renewed),
    },
    ...options,
    base(serverType) {
      if (serverInfo.ip) return `${serverInfo.ip}:${serverInfo.port}/`;
      if (settings.samplePort) return `http://${settings.platformAddress}:${settings.samplePort}/`;
      return serverType ? `http://${settings.platformAddress}:7050/` : `https://${settings.platformAddress}:8365/`;
    },
  });
}
