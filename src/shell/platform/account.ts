import { type LoginServer, loginServer } from "../../protocol/platform/address.ts";

export interface Credentials {
  username: string;
  password: string;
}

/** A user of the platform, and what he logs in with. */
export interface Account {
  userInfo: Credentials & { platformType?: number };
  /** The address may lack its scheme; `loginType` marks a login by a one-time code. */
  serve: LoginServer & { loginType?: string };
}

const nameOf = ({ userInfo, serve }: Account) => {
  const { ip, port } = loginServer(serve);
  return `${ip}:${port} ${userInfo.username.trim()}`;
};
/** Users of two platforms may have the same name. */
export const isSameUser = (one: Account, other: Account) => nameOf(one) === nameOf(other);

/** The error text is empty when a later login or a logout has overtaken this one. */
export type LoginResult = boolean | { err: string; isUnanswered?: true };

export const isOvertaken = (result: LoginResult) => typeof result === "object" && !result.err;
export const isUnanswered = (result: LoginResult) => typeof result === "object" && result.isUnanswered;
