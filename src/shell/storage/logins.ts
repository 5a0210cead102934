import { phone } from "../../phone/phone.ts";
import { plainKeys, session } from "./storage.ts";

export interface PlatformLogin {
  username: string;
  password: string;
  platformType: number;
  ip: string;
  port: string;
  /** "code" after a login by one-time code: the password is an encrypted one. */
  loginType?: string;
  isRemember: boolean;
}

export interface KnownServer {
  ip: string;
  port: string;
  user: Pick<PlatformLogin, "username" | "password" | "platformType">[];
}

interface Logins {
  /** The last successful platform login. */
  httpInfo: PlatformLogin;
  /** The platform servers used on this phone, with their users. */
  httpInfoList: KnownServer[];
  /** The remembered logins that the login page offers. */
  loginInfo: PlatformLogin[];
  /** The last platform user on this phone. */
  userLocal: { user: string; server?: string; pwd: string };
}

const LISTS: string[] = ["httpInfoList", "loginInfo"] satisfies (keyof Logins)[];
const keysOf = (key: keyof Logins) => (key === "userLocal" ? plainKeys : session);

const withoutPasswords = (record: unknown) =>
  JSON.stringify(record, (name, value) => (name === "password" || name === "pwd" ? "" : value));

/** Saves and reads wait for each other, so that a record never meets the passwords of another. */
let turn: Promise<unknown> = Promise.resolve();
function inTurn<T>(work: () => Promise<T>): Promise<T> {
  const done = turn.then(work);
  turn = done.catch(() => {});
  return done;
}

/** Keeps a login record in plain storage without its passwords, and whole in the phone's credential store. */
export function saveLogin<K extends keyof Logins>(key: K, record: Logins[K]): Promise<void> {
  const whole = JSON.stringify(record);
  return inTurn(async () => {
    if (!keysOf(key).setText(key, withoutPasswords(record))) return;
    try {
      await phone.store.secret.set(key, whole);
    } catch (failure) {
      console.error(`Storing the passwords of ${key} failed`, failure);
    }
  });
}

/** The record with its passwords; they are empty when the credential store no longer has them. */
export function readLogin<K extends keyof Logins>(key: K): Promise<Logins[K] | null> {
  return inTurn(async () => {
    const keys = keysOf(key);
    const isList = LISTS.includes(key);
    const plain = (isList ? keys.list(key) : keys.read(key)) as Logins[K] | null;
    if (!plain || typeof plain !== "object" || Array.isArray(plain) !== isList) return null;
    try {
      const whole = JSON.parse(await phone.store.secret.get(key));
      return withoutPasswords(whole) === JSON.stringify(plain) ? whole : plain;
    } catch {
      return plain;
    }
  });
}

export function removeLogin(key: keyof Logins): Promise<void> {
  return inTurn(async () => {
    keysOf(key).remove(key);
    await phone.store.secret.remove(key).catch(console.error);
  });
}

/** The known servers with this login's user among them; a user that is known already stays as it is. */
export function withUser(servers: KnownServer[] | null, login: PlatformLogin): KnownServer[] {
  const { ip, port, username, password, platformType } = login;
  const user = { username, password, platformType };
  const known = servers ?? [];
  if (!known.some((server) => server.ip === ip)) return [...known, { ip, port, user: [user] }];
  return known.map((server) =>
    server.ip !== ip || server.user.some((other) => other.username === username)
      ? server
      : { ...server, user: [...server.user, user] },
  );
}
