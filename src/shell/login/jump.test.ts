// @vitest-environment happy-dom

import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, test, vi } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { heldReply } from "../../../test/settled.ts";
import { useCarStore } from "../platform/carStore.ts";
import {
  getCarTree,
  getDeviceDetail,
  getDeviceLastGpsCache,
  getTokenPwd,
  searchDevicesByCondition,
} from "../platform/services.ts";
import { useUserStore } from "../platform/userStore.ts";
import { useWebsocketStore } from "../platform/websocketStore.ts";
import { loadTexts, t } from "../texts.ts";
import JumpPage from "./JumpPage.vue";
import { startJump } from "./jump.ts";

// Vitest lifts this call above the imports, so `jump.ts` and the helpers it calls get these fakes
// instead of requests to the platform.
vi.mock("../platform/services.ts", () => ({
  getCarTree: vi.fn(),
  getTokenPwd: vi.fn(),
  searchDevicesByCondition: vi.fn(),
  getDeviceLastGpsCache: vi.fn(),
  getDeviceDetail: vi.fn(async () => ({})),
}));

const HOME = "reLaunch /pages/home/index";
const LOGIN = "reLaunch /pages/login/index";

let phone: ReturnType<typeof useFakePhone>;
beforeEach(async () => {
  // The waits in `jump.ts` (1 s before the vehicle search, 3 s after a message, 15 s at most) pass
  // only when a test advances the clock.
  vi.useFakeTimers();
  vi.resetAllMocks();
  phone = useFakePhone();
  await loadTexts("en");
  // The new Pinia has to be active before `useUserStore()` runs: `startJump` asks for the same
  // store later and so meets the spy that is set here.
  setActivePinia(createPinia());
  const user = useUserStore();
  // This fake never sets `user.coming`, so for `jump.ts` no login is pending and `back` would
  // return false. The last test puts the real method back for that reason.
  vi.spyOn(user, "codeLogin").mockImplementation(async () => {
    user.token = "session";
    return true;
  });
  vi.mocked(getTokenPwd).mockResolvedValue({ username: "ann", password: "secret", ip: "10.0.0.1" } as never);
});

/**
 * Opens a link as its page does: `startJump` sends the token at once, `show` then opens the mask
 * and starts the 15 s watchdog. Even with a time of 0 the async advance lets settled promises run
 * on, so a login that is answered at once is through when this returns.
 */
async function jump(record: object, time = 0) {
  const link = startJump(JSON.stringify(record));
  link.show();
  expect(phone.loading).toBe(true);
  await vi.advanceTimersByTimeAsync(time);
  return link;
}

test("A link logs in and opens the home page", async () => {
  vi.mocked(getCarTree).mockResolvedValue([{ id: 7 }] as never);
  await jump({ code: "token" });
  expect(getTokenPwd).toHaveBeenCalledWith({ token: "token" });
  expect(useUserStore().codeLogin).toHaveBeenCalledWith({
    data: { code: "token", username: "ann", password: "secret", ip: "10.0.0.1" },
  });
  // 20 s reaches past the 50 ms wait for the root node and past the watchdog's 15 s, so a second
  // move by a late timer would show up in `phone.moves`.
  await vi.advanceTimersByTimeAsync(20_000);
  expect([phone.moves, phone.loading]).toEqual([[HOME], false]);
  expect(useCarStore().rootTreeNode).toEqual({ id: 7 });
  // A link's login is handed to `codeLogin` only. Unlike a login from the form it is not
  // remembered, so its password must not turn up in the phone's storage.
  expect(JSON.stringify([...phone.stored])).not.toContain("secret");
});

// The state of the last position wins unless it is 0: `2 || 1` gives 2, `0 || 1` falls back to the
// vehicle's own state 1.
test.each([
  [2, 2],
  [0, 1],
])("A link's vehicle in state %i is chosen with state %i", async (deviceState, chosen) => {
  const device = { deviceId: "70001", deviceName: "B 123", deviceState: 1 };
  vi.mocked(searchDevicesByCondition).mockResolvedValue({ deviceInfo: [device] } as never);
  vi.mocked(getDeviceLastGpsCache).mockResolvedValue({ gpsInfo: [{ deviceState }] } as never);
  const node = { current: { nodeName: "70001", nodeId: 5 }, deviceState: 1, deviceLowPower: 1 };
  // The details stay unanswered until `state` is called below, which proves that the operations
  // page opens without waiting for them.
  const state = heldReply(getDeviceDetail);
  // `selectCar` starts 1000 ms after the login, so at 999 ms nothing may have been searched yet;
  // the next millisecond sets it off.
  await jump({ code: "token", deviceId: "B 123" }, 999);
  expect(searchDevicesByCondition).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(vi.mocked(searchDevicesByCondition).mock.lastCall).toMatchObject([{ deviceName: "B 123", deviceId: "" }]);
  expect(useCarStore().deviceData).toEqual({ ...device, deviceState: chosen });
  expect(useWebsocketStore().deviceId).toBe("70001");
  expect([phone.moves, phone.loading]).toEqual([["reLaunch /pages/operations/index"], false]);
  // The low power flag comes with the late reply only. Its node names the vehicle by id, "70001",
  // not by the "B 123" of the link.
  await state({ deviceNodeList: [node] });
  expect(useCarStore().deviceData.deviceLowPower).toBe(1);
});

// With an empty list no vehicle is found and no position is asked for. In the second row the
// request for the position fails; `searchDeviceState` catches that and returns nothing, which
// counts as offline.
test.each([
  ["An unknown vehicle", "car.noSearchDevice", []],
  ["A vehicle whose position can't be read", "query.offline", [{ deviceId: "70001" }]],
] as const)("%s is told; the user, who is logged in, goes home", async (_, message, deviceInfo) => {
  vi.mocked(searchDevicesByCondition).mockResolvedValue({ deviceInfo } as never);
  vi.mocked(getDeviceLastGpsCache).mockRejectedValue(new Error("unreadable"));
  await jump({ code: "token", deviceId: "B 123" }, 1000);
  // The message appears and the mask closes at once, but the move waits another 3 s so that the
  // text can be read. The login itself succeeded, hence the home page and not the login page.
  expect([phone.toasts, phone.moves, phone.loading]).toEqual([[t(message)], [], false]);
  await vi.advanceTimersByTimeAsync(3000);
  expect([phone.moves, phone.loading]).toEqual([[HOME], false]);
});

// Each row gives a name, what makes the link fail, the milliseconds until the login page opens,
// and the texts told. Failures with a known cause take the 3 s of `giveUp`. A reply with neither a
// user name nor an error code starts nothing, so only the watchdog ends it after 15 s. A code
// without a text, such as 5, leaves silently, and a rejected request is told as code 998.
test.each<[string, () => void, number, string[]]>([
  ["a known error", () => vi.mocked(getTokenPwd).mockResolvedValue({ errCode: 20011 }), 3000, ["jump.errMsg7"]],
  ["another error", () => vi.mocked(getTokenPwd).mockResolvedValue({ errCode: 5 }), 3000, []],
  ["an empty reply", () => vi.mocked(getTokenPwd).mockResolvedValue({}), 15_000, ["errMsg.timeout"]],
  ["no network", () => vi.mocked(getTokenPwd).mockRejectedValue(new Error("no network")), 3000, ["errMsg.err4"]],
  ["no server", () => vi.mocked(getTokenPwd).mockResolvedValue({ errCode: 999 }), 3000, ["errMsg.err3"]],
  [
    "a refused login",
    () => vi.mocked(useUserStore().codeLogin).mockResolvedValue({ err: t("permission.673") }),
    3000,
    ["permission.673"],
  ],
])("After %s the login page opens", async (_, fails, time, toasts) => {
  // The failure is set up by a function because it must come after `beforeEach`, which resets the
  // mocks, loads the texts and creates the store that a row may use.
  fails();
  // One millisecond before the time is up the page must still be there under its mask; this pins
  // the wait exactly.
  await jump({ code: "token" }, time - 1);
  expect([phone.moves, phone.loading]).toEqual([[], true]);
  await vi.advanceTimersByTimeAsync(1);
  expect([phone.moves, phone.loading]).toEqual([[LOGIN], false]);
  expect(phone.stored.get("storage_appType")).toBe("3"); // it offers the platform
  expect(phone.toasts).toEqual(toasts.map((key) => t(key as "jump.errMsg7")));
});

test("A link that can't be read opens the login page, and a page that was left does nothing more", async () => {
  // `JSON.parse` throws inside `startJump` itself, so the login page opens before `show` could be
  // called, and no mask is left behind.
  startJump("{code");
  expect([phone.moves, phone.loading]).toEqual([[LOGIN], false]);
  const { end } = await jump({ code: "token", deviceId: "B 123" });
  // By now the login is through and `selectCar` waits for its second. `end` does not clear that
  // timer; the search still runs, but its check of `isOver` keeps it from telling or opening
  // anything.
  end();
  await vi.advanceTimersByTimeAsync(20_000);
  expect([phone.moves, phone.toasts, phone.loading]).toEqual([[LOGIN], [], false]);
});

test("A link that is never answered opens nobody's menus, and who leaves it at once stays logged in", async () => {
  const user = useUserStore();
  const account = { userInfo: { username: "bob", password: "x" }, serve: { ip: "10.0.0.1", port: "8337" } };
  Object.assign(user, { account, token: "of bob" });
  // The token is never answered, so `codeLogin` is not reached and no login is pending. That is
  // why `end` leaves bob's session alone.
  vi.mocked(getTokenPwd).mockReturnValue(new Promise(() => {}));
  const { end } = await jump({ code: "token" });
  end();
  expect([user.token, phone.moves]).toEqual(["of bob", []]);
  // When the page stays on show, the watchdog runs out and `leaveFor` clears the account before it
  // opens the login page, since the link was not meant for bob.
  await jump({ code: "token" }, 15_000);
  expect([user.token, user.account, phone.moves]).toEqual([null, null, [LOGIN]]);
});

test("A later link ends the one before, whose page has nothing to show to whoever goes back", async () => {
  let answer = (_reply: object) => {};
  vi.mocked(getTokenPwd).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const page = mounted(JumpPage);
  const { load, hide, show } = { ...phone.page };
  load?.({ key: JSON.stringify({ code: "first" }) });
  page.cover();
  hide?.();
  await jump({ code: "second" });
  // The first link gets its answer only after the second one is through. It has ended by then, so
  // bob is not logged in and `codeLogin` stays at one call.
  answer({ username: "bob" });
  await vi.advanceTimersByTimeAsync(20_000);
  expect([vi.mocked(useUserStore().codeLogin).mock.calls.length, phone.moves]).toEqual([1, [HOME]]);
  // Going back shows the ended link's page again, which must lead on at once. The faked login sets
  // a token but no account, so this goes to the login page.
  show?.();
  expect(phone.moves).toEqual([HOME, LOGIN]);

  // A key that arrives once the page is done with must start no login: both counts stay as they
  // were.
  load?.({ key: JSON.stringify({ code: "loaded late" }) });
  await vi.advanceTimersByTimeAsync(20_000);
  expect([vi.mocked(useUserStore().codeLogin).mock.calls.length, phone.moves.length]).toEqual([1, 2]);
});

test("Who leaves while the link logs him in is not logged in later, nor back on another user's pages", async () => {
  const user = useUserStore();
  // The real `codeLogin` is needed here because it sets the account and `user.coming`, which
  // `back` and `end` rely on.
  vi.mocked(user.codeLogin).mockRestore();
  vi.mocked(getTokenPwd).mockResolvedValue({ username: "ann", password: "x", ip: "10.0.0.1", port: "8337" } as never);
  phone.respond = () => new Promise(() => {});
  const link = startJump(JSON.stringify({ code: "token" }));
  // The token has not been answered yet, so nobody's login has begun and the back key keeps its
  // usual effect.
  expect(link.back()).toBe(false);
  await vi.advanceTimersByTimeAsync(0);
  expect(user.account?.userInfo.username).toBe("ann");
  // Now ann's login is pending and has replaced the earlier account. `back` takes the key over,
  // drops her account and opens the login page instead of the pages below.
  expect(link.back()).toBe(true);
  expect([user.account, user.coming, phone.moves]).toEqual([null, undefined, [LOGIN]]);
});
