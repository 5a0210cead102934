import { readLogin } from "../storage/logins.ts";
import { type LoginResult, useUserStore } from "./userStore.ts";

/** Before a login that wasn't answered is tried again; each later try waits twice as long. */
const RETRY = 1000;
const LONGEST_RETRY = 16_000;
/** How long the socket may take to accept a renewed login. */
const LONGEST_ACCEPTANCE = 10_000;

const isUnanswered = (result: LoginResult) => typeof result === "object" && result.isUnanswered;

/**
 * Brings back the session that has ended in the background, with the window's own account; the stored one counts while
 * nobody has tried to log in since the start. Goes on until the platform has answered, or another login or a logout
 * comes.
 */
export async function renewSession(): Promise<void> {
  const user = useUserStore();
  const coming = user.expectSession();
  const isOvertaken = () => coming !== user.coming;
  const end = () => isOvertaken() || user.endWait();

  const stored = user.account === undefined && (await readLogin("httpInfo"));
  if (isOvertaken()) return;
  if (stored) user.account = { userInfo: { ...stored }, serve: stored };
  const { account } = user;
  // The password may have been changed, or belong to another server.
  if (!account?.userInfo.password) return user.endWait();

  for (let delay = RETRY; ; delay = Math.min(delay * 2, LONGEST_RETRY)) {
    const result = await user.refreshLogin({ userInfo: account, callBack: end });
    if (isOvertaken()) return;
    if (result === true) return void setTimeout(end, LONGEST_ACCEPTANCE);
    if (!isUnanswered(result)) return user.endWait();
    await new Promise((resolve) => setTimeout(resolve, delay));
    if (isOvertaken()) return;
  }
}
