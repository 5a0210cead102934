import { errorMsg } from "../kit/errorTexts.ts";
import { uniformMsg } from "../kit/messages.ts";
import { useCarStore } from "../platform/carStore.ts";
import { getCarTree } from "../platform/services.ts";
import { type LoginResult, useUserStore } from "../platform/userStore.ts";
import { type PlatformLogin, readLogin, saveLogin, withUser } from "../storage/logins.ts";
import { PrintLog } from "../storage/printLog.ts";

/** Keeps a successful platform login: the application logs in with it again whenever it comes back to the front. */
export async function rememberLogin(login: PlatformLogin) {
  await saveLogin("httpInfo", login);
  await saveLogin("httpInfoList", withUser(await readLogin("httpInfoList"), login));
}

/** Shows why a login failed; one that another has overtaken has no reason to show. */
export function toastFailure(result: Exclude<LoginResult, true>) {
  const title = result ? result.err : errorMsg(999);
  if (title) uniformMsg("toast", { title });
}

/** Loads the root of the vehicle tree once the login has settled. */
export function getRootNode() {
  setTimeout(async () => {
    const { userName = "", userGuid = "" } = useUserStore().httpUserInfo;
    try {
      const [root] = (await getCarTree({ userName, userGuid })) || [];
      PrintLog.log("根节点 --->", root);
      if (root) useCarStore().SET_ROOT_TREE({ ...root });
    } catch (failure) {
      PrintLog.warn("getRootNode", failure);
    }
  }, 50);
}
