import { isLoggedOut } from "../protocol/platform/errorMessage.ts";
import { type Connection, withUser } from "./http.ts";

/** A failed request has neither a status nor data. */
export interface JsonReply<Data> {
  statusCode?: number;
  /** `code` 200: done. */
  data?: { code?: number; data?: Data };
  errMsg?: string;
}

/** The services that take and give JSON; all of them are on the server for user management. */
export function jsonClient({ http, session, base, onExpired }: Connection) {
  const address = (url: string) => base("ReqServerUserManage") + url;
  const token = () => ({ "X-Token": session.permitReq.token ?? "" });
  function take<Data>(reply: JsonReply<Data>): JsonReply<Data> {
    if (isLoggedOut(reply.statusCode) || isLoggedOut(reply.data?.code)) onExpired?.();
    return reply;
  }

  async function sendDovRequest<Data>(url: string, params: object, timeout?: number): Promise<JsonReply<Data>> {
    const header = { ...token(), "Content-Type": "application/json" };
    const data = withUser(params, session);
    try {
      const reply = await http.request({ url: address(url), method: "POST", data, header, timeout, reply: "json" })
        .done;
      return take(reply as JsonReply<Data>);
    } catch (failure) {
      return failure as JsonReply<Data>;
    }
  }

  return {
    sendDovRequest,

    async sendRequest<Data>(url: string, params: object) {
      const { data, statusCode: status } = await sendDovRequest<Data>(url, params, 60_000);
      return { data, status };
    },

    /** Uploads the first picked picture. */
    async sendDovNewRequest<Data>(url: string, picked: { tempFilePaths: string[] }): Promise<JsonReply<Data>> {
      const [filePath = ""] = picked.tempFilePaths;
      const reply = await http.upload({ url: address(url), filePath, name: "image", header: token(), reply: "json" });
      if (typeof reply.data === "string") console.warn("上传响应解析JSON失败");
      return take(reply as JsonReply<Data>);
    },
  };
}
