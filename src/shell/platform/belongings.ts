import { useAppStore } from "../edition/appStore.ts";
import { readLogin, saveLogin } from "../storage/logins.ts";
import { PrintLog } from "../storage/printLog.ts";
import { plainKeys } from "../storage/storage.ts";

function forget() {
  PrintLog.log("登录信息不一致  --->");
  useAppStore().removeStorage();
}

/**
 * Favourites, search history and vehicle tree belong to the user who left them. Another one's are gone at once, before
 * a page can read them. A login by a one-time code brings no password, and is known by its name.
 */
export async function forgetOtherUser(user: string, pwd = "") {
  const known = plainKeys.read<{ user: string }>("userLocal");
  if (known && known.user !== user) forget();
  const last = await readLogin("userLocal");
  if (last?.user === user && (last.pwd === pwd || !pwd)) return;
  if (last?.user === user && last.pwd) forget();
  await saveLogin("userLocal", { user, pwd });
}
