import type { MessageInitShape } from "@bufbuild/protobuf";
import { isGatewayFault, isLoggedOut } from "../../protocol/platform/errorMessage.ts";
import type { MediaJson } from "../../protocol/platform/mediaJson.ts";
import { mediaJsonServices, type services } from "../../protocol/platform/services.ts";
import { useOnlineUserStore } from "../host/userStore.ts";
import { callService, http } from "./http.ts";
import type { network } from "./network.ts";
import { inSession, loginEnded } from "./session.ts";

const TIMEOUT = 60_000;

/** Without a body when the request has failed on its way. */
interface JsonReply<Data> {
  data?: { code?: number | string; data?: Data };
  status?: number;
  /** Only of a request that was lost on its way; the platform may have got it all the same. */
  isUnsent?: false;
}

const webStorage = {
  setSession: async (key: string, value: string) => sessionStorage.setItem(key, value),
  getSession: async (key: string) => sessionStorage.getItem(key) ?? "",
  setLocalStorage: async (key: string, value: string) => localStorage.setItem(key, value),
  getLocalStorage: async (key: string) => localStorage.getItem(key) ?? "",
};

async function send<Data>(
  { request }: ReturnType<typeof network>,
  path: string,
  record?: object,
): Promise<JsonReply<Data>> {
  const user = useOnlineUserStore();
  const { done } = request({
    url: http.encodeServerInfo({ url: path, urlEnum: "ReqServerUserManage" }),
    method: "POST",
    data: record ?? { httpUser: user.httpUserInfo },
    header: { "X-Token": user.token, "Content-Type": "application/json" },
    timeout: TIMEOUT,
    reply: "json",
  });
  const reply = await done.catch(() => undefined);
  if (!reply || isGatewayFault(reply.statusCode)) return { isUnsent: false };
  if (reply.statusCode >= 300) return {};
  return { data: reply.data as JsonReply<Data>["data"], status: reply.statusCode };
}

const hasExpired = ({ data }: JsonReply<unknown>) => isLoggedOut(data?.code);

const MediaJsonClient = {
  /** Nothing when the platform says that the session has ended. */
  async sendRequest<Data>(path: string, record?: object): Promise<JsonReply<Data> | undefined> {
    const reply = await inSession(path, (http) => send<Data>(http, path, record), hasExpired);
    if (!hasExpired(reply)) return reply;
    const user = useOnlineUserStore();
    // Who has a login of his own gets a new session.
    if (user.httpUserInfo.sessionId) return undefined;

    // The local storage stays: all that is in it belongs to the shell, whose origin this page shares.
    sessionStorage.clear();
    user.endSession();
    await webStorage.setSession("login", "");
    return undefined;
  },
};

/** The `data` of a reply that reports success. */
export const dataOf = <Data>(reply?: JsonReply<Data>) => (reply?.data?.code === 200 ? reply.data.data : undefined);

const json =
  <Name extends keyof MediaJson>(name: Name) =>
  (record: MediaJson[Name][0]) =>
    MediaJsonClient.sendRequest<MediaJson[Name][1]>(mediaJsonServices[name], record);

const protobuf =
  <Name extends keyof typeof services>(name: Name) =>
  async (params: MessageInitShape<(typeof services)[Name]["encode"]>) =>
    (await callService(name, params)) || undefined;

export type Stop = () => Promise<{ isUnsent?: boolean; errCode?: number } | undefined>;

/**
 * Sends the stop of a stream, and gives whether it has arrived: not if the network has lost it, or its session had expired.
 * One that is due no more after a login would end what was asked for meanwhile.
 */
export async function hasArrived(stop: Stop, isDue: () => boolean) {
  const user = useOnlineUserStore();
  if (user.isLoggingIn) await loginEnded();
  if (user.isLoggingIn || !isDue()) return false;
  const { sessionId } = user.httpUserInfo;
  const reply = await stop();
  const isRenewed = user.isLoggedIn && sessionId !== user.httpUserInfo.sessionId;
  return reply?.isUnsent === undefined && !user.isLoggingIn && !(isRenewed && isLoggedOut(reply?.errCode));
}

/** The platform's media services. None rejects; one whose server the platform hasn't named gives nothing. */
export const mediaApi = {
  startPreviewDeviceVideoV2: protobuf("startPreviewDeviceVideoV2"),
  stopPreviewDeviceVideoV2: protobuf("stopPreviewDeviceVideoV2"),
  startVoip: protobuf("startVoip"),
  stopVoip: protobuf("stopVoip"),
  startPlayBackDeviceVideo: protobuf("startPlayBackDeviceVideo"),
  controlPlayBackDeviceVideo: protobuf("controlPlayBackDeviceVideo"),
  searchDeviceMediaFileList: protobuf("searchDeviceMediaFileList"),
  searchStoreServerMediaFiles: protobuf("searchStoreServerMediaFiles"),
  startDownloadDeviceMediaFileV2: protobuf("startDownloadDeviceMediaFileV2"),
  previewDownloadPicture: protobuf("previewDownloadPicture"),
  previewDownloadPictureV2: protobuf("previewDownloadPictureV2"),
  searchFtpServerList: protobuf("searchFtpServerList"),
  userLoginQL: protobuf("userLoginQL"),
  searchFtpPictureDays: protobuf("searchFtpPictureDays"),
  searchFtpOneDayPicture: protobuf("searchFtpOneDayPicture"),
  searchFtpPicturesContent: protobuf("searchFtpPicturesContent"),
  startPlayBackFtpServerFileByWebrtc: protobuf("startPlayBackFtpServerFileByWebrtc"),

  previewVideo: json("previewVideo"),
  closePreviewVideo: json("closePreviewVideo"),
  playback: json("playback"),
  createDownloadTask: json("createDownloadTask"),
  getDownloadStatus: json("getDownloadStatus"),
  stopDownloadTask: json("stopDownloadTask"),
};
