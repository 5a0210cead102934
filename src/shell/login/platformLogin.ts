import { errorMsg } from "../kit/errorTexts.ts";
import { tell } from "../kit/outcome.ts";
import type { LoginResult } from "../platform/account.ts";
import { getRootNode } from "../platform/rootNode.ts";
import { type PlatformLogin, readLogin, saveLogin, withUser } from "../storage/logins.ts";

/** Keeps a successful platform login: the application logs in with it again whenever it comes back to the front. */
export async function rememberLogin(login: PlatformLogin) {
  await saveLogin("httpInfo", login);
  await saveLogin("httpInfoList", withUser(await readLogin("httpInfoList"), login));
}

/** Shows why a login failed; one that another has overtaken has no reason to show. */
export function toastFailure(result: Exclude<LoginResult, true>) {
  const title = result ? result.err : errorMsg(999);
  if (title) tell(title);
}

/** Loads the root of the vehicle tree once the login has settled. */
export function loadRootNode() {
  setTimeout(() => getRootNode(), 50);
}
