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

export function serverOf(serve: LoginServer): string {
  const { ip, port } = loginServer(serve);
  return `${ip}:${port}`;
}
/** Users of two platforms may have the same name. */
export const isSameUser = (one: Account, other: Account) =>
  one.userInfo.username.trim() === other.userInfo.username.trim() && serverOf(one.serve) === serverOf(other.serve);

/** The error text is empty when a later login or a logout has overtaken this one. */
export type LoginResult = boolean | { err: string; isUnanswered?: true };

export const isOvertaken = (result: LoginResult) => typeof result === "object" && !result.err;
export const isUnanswered = (result: LoginResult) => typeof result === "object" && result.isUnanswered;
