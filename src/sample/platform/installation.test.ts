/*
 * Runs the sample platform on a local port and drives its installation service through the real
 * client code. The first test follows tickets from filing to deletion, the second an installer
 * from registration to a new password. Steps within a test build on each other, since they change
 * the same platform's records.
 */
import { expect, onTestFinished, test } from "vitest";
import { network } from "../../../test/network.ts";
import { platformServices } from "../../platform/client.ts";
import type { Session } from "../../platform/http.ts";
import { startSamplePlatform } from "./platform.ts";
import { digestOf } from "./users.ts";

/**
 * Each test gets a platform of its own, closed when the test ends. The session is a bare object
 * whose token the login helper sets itself, so logging in again switches the user for later calls.
 */
async function start() {
  const platform = await startSamplePlatform();
  onTestFinished(() => platform.close());
  const base = () => `http://127.0.0.1:${platform.port}/`;
  const session: Session = { httpUserInfo: {}, token: null, expiry: null, permitReq: {}, setToken() {} };
  const api = platformServices({ http: network, session, base });
  async function logIn(userName: string, userPassword = `${userName}-2024`) {
    session.token = (await api.Login({ userName, userPassword })).sessionId ?? null;
    return session.token !== null;
  }
  return { api, logIn };
}

test("tickets belong to their installer, and one that has passed stays as it is", async () => {
  const { api, logIn } = await start();
  await logIn("installer");
  const request = { sn: "1", plateNumber: "A", setupNoticeUid: "notice-16", templateUid: "t2" };
  // The awaits run one after the other, so the second call meets the serial number the first has
  // just filed.
  expect([await api.addOrder(request), await api.addOrder(request)]).toMatchObject([
    { success: true },
    { code: 10543 },
  ]);
  // The new ticket comes first, ahead of the two the installer starts with.
  const { tickets: [filed, rejected, passed] = [], ...counts } = await api.getSetupTicket({});
  expect(counts).toMatchObject({ all: 3, ongoing: 1, pass: 1, fail: 1 });
  // The order belongs to company 2. The state narrows the list but not the count, hence one in all
  // and none shown.
  expect(await api.getSetupTicket({ companyId: 2, state: 2 })).toMatchObject({ all: 1, tickets: [] });

  expect(await api.getDelete({ uid: passed?.uid })).toMatchObject({ code: 10544 });
  await api.getUpdate({ uid: rejected?.uid, sn: "2", plateNumber: "B" });
  // Updating the rejected ticket put it back to waiting without moving it.
  expect((await api.getSetupTicket({ state: 1 })).tickets?.map(({ sn }) => sn)).toEqual(["1", "2"]);
  await logIn("manager");
  // Someone else's ticket is answered as if it didn't exist.
  expect(await api.getDelete({ uid: filed?.uid })).toMatchObject({ code: 10542 });
});

test("an installer registers, applies to a company, and changes the password", async () => {
  const { api, logIn } = await start();
  const person = { realName: "Ann", phoneNumber: "1" };
  await api.getRegister({ userName: "ann", password: digestOf("first"), companyId: 1024, ...person });
  expect(await logIn("ann", "first")).toBe(true);
  const codes: unknown[] = [];
  // In turn: already a member, no such company, accepted, and already waiting from the call
  // before.
  for (const companyId of [1024, 7, 1025, 1025]) codes.push((await api.companyApplicationAdd({ companyId })).code);
  expect(codes).toEqual([10560, 10556, undefined, 10559]);
  expect(await api.getCompanyApp({})).toMatchObject({ wait: [{ companyId: 1025 }], pass: [{ companyId: 1024 }] });

  const { id } = await api.getPersonally({});
  await api.getUpdatePersonally({ id, ...person, password: digestOf("second") });
  // The blank password has to leave the second one in force, which the last line checks.
  await api.getUpdatePersonally({ id, ...person, password: "" });
  expect([await logIn("ann", "first"), await logIn("ann", "second")]).toEqual([false, true]);
});
