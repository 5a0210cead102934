import { defineStore } from "pinia";
import type { QlcsGetServerInfoResponse } from "../../protocol/platform/gen/provisional_pb.ts";
import type { Fields } from "../../protocol/platform/messages.ts";
import type { DeviceTreeNode } from "../../protocol/platform/tree.ts";

export type ServerRecord = Fields<QlcsGetServerInfoResponse>;

export interface LoginRecord {
  ip: string;
  port: string | number;
  username: string;
  password: string;
  platformType: number;
  /** "code" after a login by one-time code: the password is an encrypted one. */
  loginType?: string;
}

/** A favourite vehicle; `isOnline` names the picture of the state in which it was marked. */
export type Favourite = DeviceTreeNode & { isOnline?: string; starShow?: boolean };

export const useOnlineUserStore = defineStore("user", {
  state: () => ({
    httpUserInfo: { sessionId: "", userName: "", userGuid: "" } as Record<
      "sessionId" | "userName" | "userGuid",
      string
    > & {
      name?: string;
    },
    /** From the socket's login reply: while it is empty the platform can't be asked. */
    serverList: [] as ServerRecord[],
    httpInfo: { ip: "", password: "", port: "", platformType: 1, username: "superman" } as LoginRecord,
    loginWsUrl: "",
    serverInfo: {} as object,
    /** "app" inside the shell, "h5" inside another site's page; empty until one of them has spoken. */
    appType: "",
    /** For the media services. */
    token: "",
    /** When an expired session was last given up for a new one. */
    renewedAt: Number.NEGATIVE_INFINITY,
    collectInfo: [] as Favourite[],
    /** The search history, newest first. */
    searchList: [] as string[],
    rootNode: {} as Partial<DeviceTreeNode>,
    /** The nodes of the vehicle tree that have been opened so far. */
    allTreeNode: [] as DeviceTreeNode[],
  }),
  getters: {
    isLoggedIn: ({ serverList }) => serverList.length > 0,
    /** A session that has ended has no name any more. */
    isLoggingIn: ({ serverList, httpUserInfo }) => serverList.length === 0 && Boolean(httpUserInfo.userName),
  },
  actions: {
    takeSession({ sessionId, token }: { sessionId?: string; token?: string }) {
      if (!sessionId) return;
      const userName = this.httpUserInfo.userName || this.httpInfo.username;
      Object.assign(this.httpUserInfo, { sessionId, userGuid: sessionId, userName });
      if (token) this.token = token;
    },
    endSession() {
      Object.assign(this.httpUserInfo, { sessionId: "", userName: "" });
      this.serverList = [];
    },
  },
});
