import { createHash, randomUUID } from "node:crypto";
import { isUnder, type Vehicle } from "./fleet.ts";

export interface SampleUser {
  userId: number;
  userName: string;
  realName: string;
  phoneNumber: string;
  /** The first one; logins are checked against the digest. */
  password: string;
  /** Stands for the password in a login by code. */
  encryptedPwd: string;
  /** The password's MD5 digest, with which installers log in and circuits are cut. */
  digest: string;
  /** The group at the top of what this user sees. */
  group: number;
  permissionIds: number[];
  style: object;
}

const range = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, index) => first + index);

const search = [30002, 30003, ...range(30068, 30070)];
const watching = range(30005, 30009);
const settings = [...range(30012, 30067), ...range(30071, 30084)];

const { VITE_TEST_USERNAME, VITE_TEST_PASSWORD } = import.meta.env;

export const createUsers = (): SampleUser[] => [
  user(101, "manager", 1, [...search, ...watching, ...settings]),
  user(102, "installer", 1, [...search, ...settings]),
  user(103, "dispatcher", 13, [...search, ...watching]),
  // The test account of the recorder login.
  ...(VITE_TEST_USERNAME
    ? [user(104, VITE_TEST_USERNAME, 1, [...search, ...watching, ...settings], VITE_TEST_PASSWORD)]
    : []),
];

/** Nothing but sample data lies behind these passwords. */
function user(
  userId: number,
  userName: string,
  group: number,
  permissionIds: number[],
  password = `${userName}-2024`,
): SampleUser {
  const person = { realName: `Sample ${userName}`, phoneNumber: `+7 700 555 0${userId}` };
  const secrets = { password, encryptedPwd: randomUUID(), digest: digestOf(password) };
  return { userId, userName, ...person, ...secrets, group, permissionIds, style: {} };
}

export const digestOf = (password: string) => createHash("md5").update(password).digest("hex");

export const sees = (user: SampleUser, { fleet }: Vehicle) => isUnder(fleet, user.group);
export const mayWatch = (user: SampleUser) => watching.some((id) => user.permissionIds.includes(id));
export const mayChangeSettings = (user: SampleUser) => settings.some((id) => user.permissionIds.includes(id));

/** What a token opens: the services with messages, or those with JSON. */
type Purpose = "messages" | "json";
const LIFE = 7_200_000;

export function createSessions() {
  const sessions = new Map<string, { user: SampleUser; purpose: Purpose; expiry: number }>();
  return {
    open(user: SampleUser, purpose: Purpose): string {
      const token = randomUUID();
      sessions.set(token, { user, purpose, expiry: Date.now() + LIFE });
      return token;
    },
    /** The token's user, whose session lives on from now. */
    use(token: unknown, purpose: Purpose) {
      const session = sessions.get(String(token));
      if (session?.purpose !== purpose || session.expiry < Date.now()) return undefined;
      session.expiry = Date.now() + LIFE;
      return session;
    },
    clear: () => sessions.clear(),
  };
}
