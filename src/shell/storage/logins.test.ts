/*
 * Checks how login records are split between plain storage and the credential store, and how known
 * servers gather their users. Saves, reads and removals go through one queue in logins.ts, so a
 * test may start several without awaiting each. The fake phone is made anew for each test and
 * shows both stores directly.
 */
import { beforeEach, expect, test } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { type KnownServer, type PlatformLogin, readLogin, removeLogin, saveLogin, withUser } from "./logins.ts";

let phone: ReturnType<typeof useFakePhone>;
beforeEach(() => {
  phone = useFakePhone();
});

/**
 * The password is derived from the user name, so a password that ends up with the wrong user fails
 * the comparison.
 */
const login = (username: string, ip = "10.0.0.1"): PlatformLogin => ({
  username,
  password: `secret of ${username}`,
  platformType: 1,
  ip,
  port: "8337",
  isRemember: true,
});

test("Passwords of every record lie in the credential store only, and come back with the record", async () => {
  const records = {
    httpInfo: login("ann"),
    httpInfoList: withUser(withUser(withUser(null, login("ann")), login("bob")), login("eve", "10.0.0.2")),
    loginInfo: [login("ann"), login("bob")],
    userLocal: { user: "ann", pwd: "secret of ann" },
  };
  await Promise.all([
    saveLogin("httpInfo", records.httpInfo),
    saveLogin("httpInfoList", records.httpInfoList),
    saveLogin("loginInfo", records.loginInfo),
    saveLogin("userLocal", records.userLocal),
  ]);
  // The saves start together but run in the order of the calls, which the key order shows. Only
  // userLocal is kept without the prefix.
  expect([...phone.stored.keys()]).toEqual([
    "storage_httpInfo",
    "storage_httpInfoList",
    "storage_loginInfo",
    "userLocal",
  ]);
  expect([...phone.stored.values()].join()).not.toContain("secret");
  for (const [key, record] of Object.entries(records)) {
    expect(await readLogin(key as keyof typeof records)).toEqual(record);
  }
  await removeLogin("httpInfo");
  expect([phone.secrets.has("httpInfo"), await readLogin("httpInfo")]).toEqual([false, null]);
});

test("A record never gets the passwords of another", async () => {
  // Neither save is awaited: the read queues behind both and must see the later one whole.
  saveLogin("httpInfo", login("ann"));
  saveLogin("httpInfo", login("bob"));
  expect(await readLogin("httpInfo")).toEqual(login("bob"));

  // Plain storage now names eve while the credential store still holds bob. The two differ even
  // without passwords, so the plain record is returned.
  phone.stored.set("storage_httpInfo", JSON.stringify({ ...login("eve"), password: "" }));
  expect(await readLogin("httpInfo")).toEqual({ ...login("eve"), password: "" });
});

test("Broken records count as absent, lost passwords as empty, and full storage keeps what was there", async () => {
  await saveLogin("httpInfo", login("ann"));
  // When the plain write fails, saveLogin leaves the credential store alone too, so ann's two
  // halves still match.
  phone.storageFull = true;
  await saveLogin("httpInfo", login("bob"));
  expect(await readLogin("httpInfo")).toEqual(login("ann"));

  phone.secrets.clear();
  expect(await readLogin("httpInfo")).toEqual({ ...login("ann"), password: "" });
  // Unfinished JSON, a number, null, and a list where a single record belongs.
  for (const broken of ["{", "7", "null", "[{}]"]) {
    phone.stored.set("storage_httpInfo", broken);
    expect(await readLogin("httpInfo")).toBeNull();
  }
  phone.stored.set("storage_loginInfo", "[null]");
  expect(await readLogin("loginInfo")).toEqual([]);
});

test("A server is known once, with each of its users once", () => {
  const users = (servers: KnownServer[]) => servers.map(({ ip, user }) => [ip, ...user.map((one) => one.username)]);
  const one = withUser([], login("ann"));
  const two = withUser(withUser(one, { ...login("ann"), password: "other" }), login("bob"));
  expect(users(withUser(two, login("ann", "10.0.0.2")))).toEqual([
    ["10.0.0.1", "ann", "bob"],
    ["10.0.0.2", "ann"],
  ]);
  expect(two[0]?.user[0]?.password).toBe("secret of ann");
});
