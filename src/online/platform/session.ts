import { effectScope, watch } from "vue";
import { untilSent } from "../../platform/untilSent.ts";
import { mediaJsonServices, services } from "../../protocol/platform/services.ts";
import { useOnlineUserStore } from "../host/userStore.ts";
import { network } from "./network.ts";
import { loginPlatformSocket } from "./socket.ts";

const LONGEST_LOGIN = 15_000;
/** In ms. Pages ask anew with each session, so a platform that refuses all would get one login after the other. */
const BETWEEN_RENEWALS = 60_000;

/**
 * They only read or begin a stream, so that twice is no harm. Nothing else is sent twice, except for the stops of streams,
 * on which `ui/streamStops.ts` insists.
 */
const REPEATABLE: string[] = [
  services.getTreeInfo.url,
  services.getCarTree.url,
  services.getDeviceDetail.url,
  services.getDevicesAttribute.url,
  services.getDeviceLastGpsCache.url,
  services.searchDeviceFullGps.url,
  services.searchDeviceMediaFileList.url,
  services.searchStoreServerMediaFiles.url,
  services.searchFtpServerList.url,
  services.searchFtpPictureDays.url,
  services.searchFtpOneDayPicture.url,
  services.searchFtpPicturesContent.url,
  services.previewDownloadPicture.url,
  services.previewDownloadPictureV2.url,
  services.userLoginQL.url,
  mediaJsonServices.getDownloadStatus,

  services.startPreviewDeviceVideoV2.url,
  services.startPlayBackDeviceVideo.url,
  services.startPlayBackFtpServerFileByWebrtc.url,
  mediaJsonServices.previewVideo,
  mediaJsonServices.playback,
];

/** On a slow line a page asks for something before the login has brought the servers. */
export async function loginEnded() {
  const user = useOnlineUserStore();
  if (!user.isLoggingIn) return;
  await new Promise<void>((resolve) => {
    // Apart from the component that asks, which may be gone before the login has ended.
    const wait = effectScope(true);
    const end = () => {
      clearTimeout(timer);
      wait.stop();
      resolve();
    };
    const timer = setTimeout(end, LONGEST_LOGIN);
    wait.run(() => watch(() => user.isLoggingIn, end));
  });
}

/**
 * Asks a service once the login has ended. When the platform says that the session has expired, all who hear of it get
 * one new one, and what may be repeated is asked once more.
 */
export async function inSession<Reply>(
  path: string,
  send: (http: ReturnType<typeof network>) => Promise<Reply>,
  hasExpired: (reply: Reply) => boolean,
): Promise<Reply> {
  const user = useOnlineUserStore();
  // Without a pause where none is needed: a frame that its site removes sends only what leaves at once.
  if (user.isLoggingIn) await loginEnded();
  const isRepeatable = REPEATABLE.includes(path);
  const ask = () => send(isRepeatable ? untilSent(network()) : network());
  const { sessionId } = user.httpUserInfo;
  const reply = await ask();
  // In another site's page the session is that site's.
  if (!sessionId || !hasExpired(reply)) return reply;
  if (user.isLoggedIn && sessionId === user.httpUserInfo.sessionId) {
    const now = performance.now();
    if (now - user.renewedAt < BETWEEN_RENEWALS) return reply;
    user.renewedAt = now;
    user.serverList = [];
    loginPlatformSocket(user);
  }
  if (!isRepeatable) return reply;
  await loginEnded();
  return user.isLoggedIn ? ask() : reply;
}
