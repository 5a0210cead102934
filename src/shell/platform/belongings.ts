import { useAppStore } from "../edition/appStore.ts";
import { readLogin, saveLogin } from "../storage/logins.ts";
import { PrintLog } from "../storage/printLog.ts";
import { plainKeys } from "../storage/storage.ts";
import { type Account, serverOf } from "./account.ts";

interface Known {
  user: string;
  /** Missing in records of earlier versions. */
  server?: string;
}

function forget() {
  PrintLog.log("登录信息不一致  --->");
  useAppStore().removeStorage();
}

/**
 * Favourites, search history and vehicle tree belong to the user who left them. Another one's are gone at once, before
 * a page can read them. A login by a one-time code brings no password, and is known by its name.
 */
export async function forgetOtherUser({ userInfo, serve }: Account) {
  const [user, server] = [userInfo.username.trim(), serverOf(serve)];
  const pwd = serve.loginType ? "" : userInfo.password;
  const isSame = (known: Known) => known.user === user && (known.server ?? server) === server;

  const known = plainKeys.read<Known>("userLocal");
  if (known && !isSame(known)) forget();
  const last = await readLogin("userLocal");
  const lastPwd = last && isSame(last) ? last.pwd : "";
  if (lastPwd && pwd && lastPwd !== pwd) forget();
  await saveLogin("userLocal", { user, server, pwd: pwd || lastPwd });
}
