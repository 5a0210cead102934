import { phone } from "../../phone/phone.ts";
import type { InitMessage } from "../../protocol/host.ts";
import { useAppStore } from "../edition/appStore.ts";
import { versionType } from "../edition/edition.ts";
import { useCarStore } from "../platform/carStore.ts";
import { useUserStore } from "../platform/userStore.ts";
import { readLogin } from "../storage/logins.ts";
import { plainKeys, session } from "../storage/storage.ts";

/** What the online application starts with; null without a server list, which only a platform login brings. */
export async function initMessage(): Promise<InitMessage | null> {
  const user = useUserStore();
  await user.settled();
  // Storage may be full, or hold what another window has logged in with.
  const serverList = user.serverList.length ? user.serverList : session.read<unknown[]>("serverList");
  if (!serverList?.length) return null;
  const { account } = user;
  const httpInfo =
    account === undefined ? await readLogin("httpInfo") : account && { ...account.userInfo, ...account.serve };
  const car = useCarStore();
  const { customAppInfo, themeColor, iosVersion } = useAppStore().window;
  return {
    code: 60000,
    body: {
      httpUserInfo: user.httpUserInfo,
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
  };
}
