import { useAppStore } from "../edition/appStore.ts";
import { readLogin, saveLogin } from "../storage/logins.ts";
import { PrintLog } from "../storage/printLog.ts";

/**
 * Favourites, search history and vehicle tree belong to the user who left them. A login by a one-time code brings no
 * password, and is known by its name.
 */
export async function forgetOtherUser(user: string, pwd = "") {
  const last = await readLogin("userLocal");
  if (last?.user === user && (last.pwd === pwd || !pwd)) return;
  if (last && (last.user !== user || last.pwd)) {
    PrintLog.log("登录信息不一致  --->");
    useAppStore().removeStorage();
  }
  await saveLogin("userLocal", { user, pwd });
}
