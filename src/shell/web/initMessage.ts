import { phone } from "../../phone/phone.ts";
import type { InitMessage } from "../../protocol/host.ts";
import { atMost } from "../../ui/atMost.ts";
import { useAppStore } from "../edition/appStore.ts";
import { versionType } from "../edition/edition.ts";
import { useCarStore } from "../platform/carStore.ts";
import { getRootNode } from "../platform/rootNode.ts";
import { useUserStore } from "../platform/userStore.ts";
import { readLogin } from "../storage/logins.ts";
import { plainKeys, session } from "../storage/storage.ts";

/** How long the application waits for the root of the vehicle tree. */
const LONGEST_ROOT = 10_000;

/**
 * Gives what the online application starts with, as it is when asked: Firefox may load it anew, and the user has gone on
 * in it since. Null without a server list, which only a platform login brings.
 */
export async function initMessage(): Promise<(() => InitMessage) | null> {
  const user = useUserStore();
  await user.settled();
  // Storage may be full, or hold what another window has logged in with.
  const serverList = user.serverList.length ? user.serverList : session.read<unknown[]>("serverList");
  if (!serverList?.length) return null;
  const car = useCarStore();
  // The answer to the login's question may have been lost, or is still on its way.
  if (car.rootTreeNode.id === undefined) await atMost(LONGEST_ROOT, getRootNode());
  // The name stays: while the shell renews its session it has none, and the application wouldn't wait for its own login.
  const { account, httpUserInfo } = user;
  const httpInfo =
    account === undefined ? await readLogin("httpInfo") : account && { ...account.userInfo, ...account.serve };
  const { customAppInfo, themeColor, iosVersion } = useAppStore().window;
  return () => ({
    code: 60000,
    body: {
      httpUserInfo,
      serverInfo: user.serverInfo,
      serverList,
      httpInfo,
      deviceData: car.deviceData,
      deviceInfo: phone.device.systemInfo(),
      collectInfo: plainKeys.read<unknown[]>("collectInfo") ?? [],
      searchList: session.read<unknown[]>("searchList") ?? [],
      rootNode: car.rootTreeNode,
      allTreeNode: plainKeys.read<unknown[]>("allTreeNode") ?? [],
      permitData: user.permitInfo,
      versionType,
      permitAllData: user.permitAllInfo,
      commonOpen: customAppInfo.commonOpen.join(),
      defaultStyle: { themeColor },
      iosVersion,
      appType: "app",
    },
  });
}
