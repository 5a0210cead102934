import { type PlatformLogin, readLogin, removeLogin, saveLogin } from "../storage/logins.ts";

/** Whether two records are the same login, remembered or not. */
export const isSameLogin = (one: PlatformLogin, other: PlatformLogin) =>
  (["username", "password", "platformType", "ip", "port"] as const).every((field) => one[field] === other[field]);

/** The logins that the login page offers. */
export const readHistory = async (): Promise<PlatformLogin[]> => (await readLogin("loginInfo")) ?? [];

/** Adds a login that is to be remembered; a known one only changes whether it is. */
export async function addToHistory(login: PlatformLogin) {
  const history = await readHistory();
  const known = history.filter((entry) => isSameLogin(entry, login));
  for (const entry of known) entry.isRemember = login.isRemember;
  if (!known.length && login.isRemember) history.push(login);
  await saveLogin("loginInfo", history);
}

export async function removeFromHistory(login: PlatformLogin): Promise<PlatformLogin[]> {
  const history = (await readHistory()).filter((entry) => !isSameLogin(entry, login));
  await (history.length ? saveLogin("loginInfo", history) : removeLogin("loginInfo"));
  return history;
}
