import { markRaw } from "vue";
import { atMost } from "../../ui/atMost.ts";
import { readLogin } from "../storage/logins.ts";
import { type Account, isUnanswered, type LoginResult } from "./account.ts";

/** Before a login that wasn't answered is tried again. */
const RETRY = 2000;
/** How long the socket may take to accept a renewed login. */
const LONGEST_ACCEPTANCE = 10_000;
/** How long what needs a session waits for one that is to come. */
const LONGEST_WAIT = 15_000;

interface Coming {
  done: Promise<void>;
  end(): void;
  /** The application is behind another one. */
  isBehind: boolean;
}

export const noneToCome = () => ({
  /** From the beginning of a login, or the end of a session in the background, until there is one or none to come. */
  coming: undefined as Coming | undefined,
  /** Hears once that the socket has accepted a renewed login. */
  callBack: undefined as ((accepted: true) => void) | undefined,
});

interface User extends ReturnType<typeof noneToCome> {
  account: Account | null | undefined;
  httpUserInfo: object;
  token: string | null;
  logout(): void;
  renewSession(): Promise<void>;
  expectSession(isBehind?: boolean): Coming;
  endWait(): void;
  refreshLogin(login: { userInfo: Account; callBack?: (accepted: true) => void }): Promise<LoginResult>;
}

/** The part of the user store that waits for a session and brings it back. */
export const renewalOperations = {
  /** What needs a session waits for it from now on. */
  expectSession(this: User, isBehind = false): Coming {
    this.endWait();
    let end = () => {};
    const done = new Promise<void>((resolve) => {
      end = resolve;
    });
    this.coming = markRaw({ done, end, isBehind });
    return this.coming;
  },
  endWait(this: User) {
    this.coming?.end();
    this.coming = undefined;
  },
  /** Ends when no session is to come any more, or when that has taken too long with the application in front. */
  async settled(this: User) {
    while (this.coming?.isBehind) await this.coming.done;
    const settle = async () => {
      while (this.coming) await this.coming.done;
    };
    await atMost(LONGEST_WAIT, settle());
  },
  /** The platform has forgotten this session. All that hear of it get one new session. */
  replaceSession(this: User, expired: object) {
    if (!this.token || expired !== this.httpUserInfo) return;
    this.logout();
    this.renewSession();
  },
  /**
   * Brings back the session that has ended, with the window's own account; the stored one counts while nobody has tried
   * to log in since the start. Goes on until the platform has answered, or another login or a logout comes.
   */
  async renewSession(this: User): Promise<void> {
    const coming = this.expectSession();
    const isOvertaken = () => coming !== this.coming;
    const end = () => isOvertaken() || this.endWait();

    const stored = this.account === undefined && (await readLogin("httpInfo"));
    if (isOvertaken()) return;
    if (stored) this.account = { userInfo: { ...stored }, serve: stored };
    const { account } = this;
    // The password may have been changed, or belong to another server.
    if (!account?.userInfo.password) return this.endWait();

    for (;;) {
      const result = await this.refreshLogin({ userInfo: account, callBack: end });
      if (isOvertaken()) return;
      if (result === true) return void setTimeout(end, LONGEST_ACCEPTANCE);
      if (!isUnanswered(result)) return this.endWait();
      await new Promise((resolve) => setTimeout(resolve, RETRY));
      if (isOvertaken()) return;
    }
  },
};
