/*
 * Runs the user store and the services, with the start, link and vehicle code around them, against
 * a sample platform on this machine and a fake phone. Platform, phone and Pinia are new for each
 * test. The usual path is a login, then a socket that accepts it and sets `userGuid`, then the
 * permits, so tests wait for `userGuid` or `permitInfo` before they go on. Timers are faked while
 * the network takes real time, so waiting mostly goes through `until`. Races are arranged with
 * `holdBack`, which stops one request at the platform until the test releases it.
 */
import { createPinia, setActivePinia } from "pinia";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { network } from "../../../test/network.ts";
import { phone, setPhone } from "../../phone/phone.ts";
import { remoteRecorder } from "../../platform/remote.ts";
import { ErrorSchema } from "../../protocol/platform/gen/installation_pb.ts";
import { codes, encodeMessage } from "../../protocol/platform/messages.ts";
import { type SamplePlatform, startSamplePlatform } from "../../sample/platform/platform.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { startJump } from "../login/jump.ts";
import { useStart } from "../start/start.ts";
import { readLogin, saveLogin } from "../storage/logins.ts";
import { storeLog } from "../storage/printLog.ts";
import { session } from "../storage/storage.ts";
import { loadTexts, t } from "../texts.ts";
import { applyAppType } from "./appType.ts";
import { useCarStore } from "./carStore.ts";
import {
  companyApplicationAdd,
  getCarTree,
  getInfo,
  getSetupTicket,
  searchDevice,
  uploadDriverImage,
  uploadSingleChunkFile,
} from "./services.ts";
import { useUserStore } from "./userStore.ts";
import { setCarAndFuncInfo } from "./vehicleChoice.ts";
import { useWebsocketStore } from "./websocketStore.ts";

/**
 * All three are set anew before each test, and `user` is replaced once more within the test that
 * plays a restart.
 */
let platform: SamplePlatform;
let fake: ReturnType<typeof useFakePhone>;
let user: ReturnType<typeof useUserStore>;

beforeEach(async () => {
  // Just these four are faked: `setImmediate` and promises stay real, so a test can let pending
  // reactions run without moving the clock.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "setInterval", "clearInterval"] });
  platform = await startSamplePlatform();
  fake = useFakePhone();
  // The network object is made anew here, so a spy that one test leaves on `phone.network` doesn't
  // reach the next.
  setPhone({ ...phone, network: { ...phone.network, ...network } });
  setActivePinia(createPinia());
  await loadTexts("en");
  // Needs the active Pinia from above; the store would otherwise belong to another test or to
  // none.
  user = useUserStore();
  user.SET_APP_TYPE(3);
});
afterEach(async () => {
  useWebsocketStore().close();
  await platform.close();
  vi.useRealTimers();
});

/**
 * A function, as the port is known only once `beforeEach` has started the platform.
 */
const serve = () => ({ ip: "127.0.0.1", port: String(platform.port) });
const account = (username: string) => ({ username, password: `${username}-2024` });
/**
 * Settles when the platform has answered the login. The socket's acceptance and the permits come
 * later, so tests that need them must wait for them too.
 */
const logIn = (username: string) => user.login({ userInfo: account(username), serve: serve() });
/** Lets the clock run, some twenty times as fast as usual, until it is so. */
const until = (condition: () => unknown) =>
  vi.waitUntil(() => vi.advanceTimersByTime(20) && condition(), { interval: 1 });

/** Holds the next request to a service back until the returned function is called. */
function holdBack(service: string) {
  // Replaced at once, since a promise runs its executor synchronously; the function returned below
  // is therefore the real one.
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  const arrived = new Promise<void>((resolve) => {
    platform.onRequest = (name) => {
      if (name !== service) return true;
      // The first match removes the hook, so a second request for the same service passes while
      // the first is still held. It also means that any hook set earlier, such as the counter of
      // `loseSession`, is gone.
      platform.onRequest = () => true;
      resolve();
      // The platform goes on with the request when this promise resolves; `true` lets the others
      // pass immediately.
      return released;
    };
  });
  return { arrived, release };
}

test("a login opens the session and its socket, and brings what the user may do", async () => {
  // The blanks around name and password are trimmed by `openSession`, so this logs in as "manager"
  // with "manager-2024".
  expect(await user.login({ userInfo: { username: " manager ", password: " manager-2024 " }, serve: serve() })).toBe(
    true,
  );
  expect(user.attachmentUrl).toBe(`http://127.0.0.1:${platform.port}/v1/api/mgmt/deviceSetup/attachment/`);
  expect(session.read("serverList")).toMatchObject(user.serverList);
  expect(user.serverList).toHaveLength(13);
  // The permits are asked for 200 ms after the socket has accepted the login, hence the wait.
  await until(() => user.permitInfo);
  expect(user.permitInfo.split(",")).toContain("36");
  expect(user.permitList.homeFuncs?.map(({ funcId }) => funcId)).toEqual(["02", "03", "04", "05", "403"]);
  // `userGuid` is empty after the login itself, and becomes the session id when the socket
  // accepts.
  expect(user.httpUserInfo).toMatchObject({ userName: "manager", userGuid: user.httpUserInfo.sessionId });
  storeLog();
  // Neither the password nor a session id may be stored. The second alternative finds anything
  // that begins like a UUID: eight hex digits, a hyphen, four more and a hyphen.
  expect([...fake.stored].join()).not.toMatch(/manager-2024|[\da-f]{8}-[\da-f]{4}-/);
});

test("a refused login says why, and a server that isn't there too", async () => {
  expect(await user.login({ userInfo: { username: "manager", password: "x" }, serve: serve() })).toEqual({
    err: t("permission.673"),
  });
  // Port 1 passes the address check, so this login fails at the connection and not before it.
  expect(await user.login({ userInfo: account("manager"), serve: { ip: "127.0.0.1", port: "1" } })).toMatchObject({
    err: t("errMsg.err3"),
  });
  expect(await user.codeLogin({})).toBe(false);
  expect([user.token, user.httpUserInfo]).toEqual([null, {}]);

  // No login is under way, so the dialog comes without a wait; once it is confirmed, the login
  // page opens.
  await user.goLogin();
  expect(fake.modals).toMatchObject([{ content: t("login.notLogin") }]);
  expect(fake.moves).toEqual(["navigateTo /pages/login/index"]);
});

// Put into a URL, these would lead elsewhere or nowhere: a path, query or fragment, a user before
// the @, a backslash, a port above 65535, an empty host.
test.each([
  ["127.0.0.1:9/admin?", "80"],
  ["http://127.0.0.1/admin#", "80"],
  ["fleet@127.0.0.1", "80"],
  ["127.0.0.1\\admin", "80"],
  ["127.0.0.1", "9/admin?"],
  ["127.0.0.1", "70000"],
  ["", "80"],
])("%j with port %j is no server, and nothing is sent", async (ip, port) => {
  const request = vi.spyOn(phone.network, "request");
  expect(await user.login({ userInfo: account("manager"), serve: { ip, port } })).toEqual({ err: t("errMsg.err3") });
  // `openSession` checks the address before it stores the server or sends anything, so
  // `serverInfo` must still be empty.
  expect([request.mock.calls, user.serverInfo]).toEqual([[], {}]);
});

/** The manager is logged in, and his permits are on their way until `release` lets them come. */
async function awaitPermits() {
  // Set before the login, or the request for the permits could slip past.
  const late = holdBack("api/v1/user/info");
  await logIn("manager");
  await until(() => user.httpUserInfo.userGuid);
  // These 200 ms are the delay that `setGuid` puts before it loads the permits; without them the
  // awaited request might not have been sent.
  vi.advanceTimersByTime(200);
  await late.arrived;
  return late;
}

test("nobody runs with another user's rights, not even while the permits are under way", async () => {
  const late = await awaitPermits();
  user.logout();
  await logIn("dispatcher");
  // The manager's permits arrive when the window is already the dispatcher's. They contain "36",
  // which the dispatcher's own don't, so a mix-up would show below.
  late.release();
  await until(() => user.permitInfo);
  const granted = user.permitInfo;
  expect(granted.split(",")).not.toContain("36");

  // Who comes back need not wait; anybody else begins with nothing.
  const car = useCarStore();
  car.setDeviceData({ deviceId: "70001" });
  user.logout();
  // `SET_ACCOUNT` finds the same user and returns before it forgets anything, so permits and
  // vehicle are there without a wait.
  await logIn("dispatcher");
  expect([user.permitInfo, car.deviceData.deviceId]).toEqual([granted, "70001"]);
  await logIn("installer");
  // Read directly after the login, before the installer's own permits can have come: whatever
  // stood here would be the dispatcher's.
  expect([user.permitInfo, user.permitList, user.permitAllInfo, car.deviceData]).toEqual(["", {}, {}, {}]);
  await until(() => user.permitInfo);
  expect(user.permitInfo.split(",")).toContain("36");
});

test("who logs in again while his permits are under way isn't told that they can't be read", async () => {
  // The held request is not released, so the permits can come only from the one that the second
  // login brings about.
  await awaitPermits();
  await logIn("manager");
  await until(() => user.permitInfo);
  // `permitInfo` alone proves nothing, as it is also filled when the permits can't be read;
  // `hasPermits` tells the two cases apart.
  expect(user.hasPermits).toBe(true);
});

test("after a visit to a recorder the same user's permits are read again", async () => {
  applyAppType(3);
  await logIn("dispatcher");
  await until(() => user.permitInfo);
  const granted = user.permitInfo;
  // The visit to the recorder. The account stays the same, so `SET_ACCOUNT` by itself forgets
  // nothing here.
  applyAppType(1);
  await logIn("dispatcher");
  applyAppType(3);
  await until(() => user.permitInfo);
  expect(user.permitInfo).toBe(granted);
});

test("unread permits leave only what needs none, and are read when the socket is back", async () => {
  await logIn("manager");
  await until(() => user.httpUserInfo.userGuid);
  // Falls into the 200 ms between the socket's acceptance and the request for the permits, which
  // therefore meets a platform that doesn't know the session.
  platform.sessions.clear();
  await until(() => user.permitInfo);
  expect(user.permitInfo).toBe("09,010");

  const text = vi.fn();
  // Registered before the connection is cut, and still expected to hear the replies that come
  // after it is back.
  useWebsocketStore().socketTask.on(codes.textReply, ({ configStr }) => text(configStr));
  platform.cut();
  await until(() => user.hasPermits);
  expect(user.permitInfo.split(",")).toContain("36");
  const { deviceId } = platform.vehicles[0] ?? {};
  setCarAndFuncInfo({ deviceId });
  await until(() => useTcpStore().funcListMsg);
  // The list is compared as a whole, so order and number count too: one reply of each kind, with
  // none asked for twice.
  expect(text.mock.calls.map(([reply]) => reply.split(",")[0])).toEqual([
    "$SUPPORTFUNCTION",
    "$IOSIGNALTYPEV3",
    "$UARTSET",
    "$SYSTEMINFO",
  ]);
  expect(useTcpStore().functionList).toEqual(expect.arrayContaining(["36", "206_4", "211_49", "117_2"]));
});

test("a late answer of the vehicle that was chosen before changes nothing", async () => {
  await logIn("manager");
  await until(() => user.httpUserInfo.userGuid);
  const [first, second] = platform.vehicles.filter(({ online }) => online);
  // Function 999 occurs in no other answer here, so its presence would give away the first
  // vehicle's reply.
  if (first) vi.spyOn(first.recorder, "query").mockReturnValue("$SUPPORTFUNCTION,999;");
  // Requests over the socket go by their message code, where those over HTTP go by the service's
  // name.
  const late = holdBack(String(codes.queryText));
  setCarAndFuncInfo({ deviceId: first?.deviceId });
  await late.arrived;
  setCarAndFuncInfo({ deviceId: second?.deviceId });
  // The first vehicle's reply sets out only now that the second has been chosen.
  late.release();
  await until(() => useTcpStore().funcListMsg);
  expect(useTcpStore().functionList).toContain("36");
  expect(useTcpStore().functionList).not.toContain("999");
});

test("nor does one of a vehicle that was asked as soon as its connection stood", async () => {
  await logIn("manager");
  await until(() => user.httpUserInfo.userGuid);
  const [first, second, third] = platform.vehicles.filter(({ online }) => online);
  if (second) vi.spyOn(second.recorder, "query").mockReturnValue("$SUPPORTFUNCTION,999;");
  // Both queries are left hanging, as no release is called: each vehicle is given up while its
  // answer is still due.
  for (const vehicle of [first, second]) {
    const late = holdBack(String(codes.queryText));
    setCarAndFuncInfo({ deviceId: vehicle?.deviceId });
    await late.arrived;
  }
  // Spied on after the first two choices, so the one call belongs to the third. It must have been
  // made before `setCarAndFuncInfo` returns, since nothing is awaited in between.
  const connection = vi.spyOn(phone.network, "socket");
  setCarAndFuncInfo({ deviceId: third?.deviceId });
  expect(connection).toHaveBeenCalledOnce(); // on which the second can't answer any more
});

test("permits that can't be read are told in place of an empty page", async () => {
  // An object with the key 0 in place of an array, which the cast hides from the type check.
  const permissionIds = { 0: 30002 } as unknown as number[];
  Object.assign(platform.users[0] ?? {}, { permissionIds });
  await logIn("manager");
  await until(() => user.permitInfo);
  expect([user.permitInfo, user.hasPermits]).toEqual(["09,010", false]);
});

test.each([
  ["has a fault", 500, { code: 500 }],
  ["has too many requests", 200, { code: 1007 }],
  ["gives no reason", 400, ""],
])("a platform that %s is asked for the permits until it tells them", async (_, statusCode, data) => {
  // Kept from before the spy, for the requests that are let through; calling
  // `phone.network.request` inside the mock would lead back into the mock.
  const { request } = phone.network;
  const refusing = vi.spyOn(phone.network, "request").mockImplementation((options) => {
    if (!options.url.endsWith("api/v1/user/info")) return request(options);
    return { done: Promise.resolve({ statusCode, data, header: {} }), abort() {} };
  });
  await logIn("manager");
  await until(() => user.permitInfo);
  // The asynchronous variant lets promises settle between the timers, without which a refused
  // request could not lead to the next one.
  await vi.advanceTimersByTimeAsync(120_000);
  expect([user.permitInfo, user.hasPermits]).toEqual(["09,010", false]);
  refusing.mockRestore();
  // Tries go on after two minutes of refusals, but the next may be some way off, so the clock runs
  // on before `until` takes over.
  await vi.advanceTimersByTimeAsync(48_000);
  await until(() => user.hasPermits);
  expect(user.permitInfo.split(",")).toContain("36");
});

test("a lost answer about the permits leaves nobody without menus for longer than 15 s", async () => {
  const { request } = phone.network;
  const asked: number[] = [];
  vi.spyOn(phone.network, "request").mockImplementation((options) => {
    // `push` returns the new length: 1 for the first request, which is lost, and 2 for the second,
    // which goes to the platform.
    if (!options.url.endsWith("api/v1/user/info") || asked.push(Date.now()) > 1) return request(options);
    // A request that sets no timeout of its own is lost for 60 s here, which would break the limit
    // of 15 s below.
    const { timeout = 60_000 } = options;
    const done = new Promise<never>((_, reject) => setTimeout(reject, timeout, { errMsg: "request:fail timeout" }));
    return { done, abort() {} };
  });
  await logIn("manager");
  await until(() => asked.length);
  await vi.advanceTimersByTimeAsync(15_000);
  // Two requests mean that the first has timed out and the second was sent, both within the 15 s.
  expect(asked).toHaveLength(2);
  await until(() => user.hasPermits);
});

function startApplication() {
  // Has to come first: `launch` and `show` are called as far as they have been registered by then.
  useStart();
  fake.app.launch?.({ query: {} });
  fake.app.show?.();
  applyAppType(3);
}

test("the session ends in the background, and the foreground brings a new one", async () => {
  startApplication();
  await logIn("manager");
  await saveLogin("httpInfo", { ...account("manager"), ...serve(), platformType: 1, isRemember: false });
  const { token } = user;
  await until(() => user.httpUserInfo.userGuid);

  fake.app.hide?.();
  // Nothing is awaited after `hide`, so the session must have ended before the handler returned.
  expect([user.token, user.httpUserInfo, useWebsocketStore().socketTask.connected]).toEqual([null, {}, false]);
  fake.app.show?.();
  // `hide` has emptied `httpUserInfo`, so a `userGuid` here can only be that of the new session.
  await until(() => user.httpUserInfo.userGuid);
  expect(user.token).not.toBe(token);
});

test("a glance at another application neither ends a login that waits for its answer nor overtakes it", async () => {
  startApplication();
  // The stored user differs from the one who is logging in, so a login begun by the return would
  // show in the user name below.
  await saveLogin("httpInfo", { ...account("manager"), ...serve(), platformType: 1, isRemember: false });
  const answer = holdBack("UserLogin");
  const login = logIn("dispatcher");
  await answer.arrived;
  fake.app.hide?.();
  fake.app.show?.();
  // Gives the return time to read the stored login, the point from which it could start one of its
  // own.
  await readLogin("httpInfo");
  answer.release();
  // An overtaken login would give an empty `err` in place of `true`.
  expect(await login).toBe(true);
  expect(user.httpUserInfo.userName).toBe("dispatcher");
});

test("nor does it keep a link from logging its user in and choosing the vehicle", async () => {
  startApplication();
  await logIn("manager");
  // Makes each user's name his one-time code, so the link's code "installer" stands for the
  // installer.
  for (const known of platform.users) platform.loginCodes.set(known.userName, known);
  // The link carries the vehicle's name under `deviceId`, and it is the name that is compared at
  // the end.
  const deviceId = platform.vehicles.find(({ online }) => online)?.deviceName;

  const code = holdBack("v1/api/clientServer/token/login");
  const link = startJump(JSON.stringify({ code: "installer", deviceId }));
  link.show();
  await code.arrived;
  fake.app.hide?.();
  // Set while the code is still unanswered, so the login that follows it can't get through before
  // it is held.
  const login = holdBack("UserLogin");
  code.release();
  await login.arrived;
  fake.app.show?.();
  login.release();
  await vi.waitUntil(() => user.token);

  link.hide();
  fake.app.hide?.();
  // A second, longer absence with the link's page hidden too; afterwards its user and vehicle must
  // still be the ones in force.
  await vi.advanceTimersByTimeAsync(20_000);
  fake.app.show?.();
  link.show();
  await vi.waitUntil(() => fake.moves.length);
  expect([user.httpUserInfo.userName, useCarStore().deviceData.deviceName]).toEqual(["installer", deviceId]);
});

test("from the beginning of a login the window is nobody else's, and after a refused one nobody's", async () => {
  startApplication();
  await logIn("manager");
  await saveLogin("httpInfo", { ...account("manager"), ...serve(), platformType: 1, isRemember: false });
  await until(() => user.permitInfo);
  useCarStore().setDeviceData({ deviceId: "70001" });
  fake.stored.set("collectInfo", "[]");

  const login = user.login({ userInfo: { username: "dispatcher", password: "x" }, serve: serve() });
  // `login` isn't awaited yet: the former user's things go in its synchronous part, before the
  // platform has answered.
  expect([user.token, user.permitInfo, useCarStore().deviceData]).toEqual([null, "", {}]);
  expect(await login).toEqual({ err: t("permission.673") });
  fake.app.hide?.();
  const request = vi.spyOn(phone.network, "request");
  fake.app.show?.();
  await readLogin("httpInfo");
  // The manager's login is still stored, but a refused login leaves the account null and not
  // undefined, so the return has nobody to log in.
  expect([request.mock.calls, user.token, user.coming]).toEqual([[], null, undefined]);

  // A slip of the pen costs nobody his favourites.
  expect(fake.stored.has("collectInfo")).toBe(true);
  let open = (_secret: string) => {};
  // The next read of a secret hangs until `open` is called, so the login has to finish and the
  // other user's favourites have to go without it.
  vi.spyOn(phone.store.secret, "get").mockReturnValueOnce(new Promise((resolve) => (open = resolve)));
  await logIn("dispatcher");
  expect(fake.stored.has("collectInfo")).toBe(false);
  open("");
});

test("favourites are their user's own, also when another platform has one of the same name and password", async () => {
  const other = await startSamplePlatform();
  // Closes the second platform even when an expectation fails; `afterEach` knows just the first.
  onTestFinished(() => other.close());
  await logIn("manager");
  // Stored after the first login, so that the second, by the same user on the same server, is the
  // one that has to keep it.
  fake.stored.set("collectInfo", "[]");
  await readLogin("userLocal");
  await logIn("manager");
  expect(fake.stored.has("collectInfo")).toBe(true);
  // Name and password are the same and the port alone differs, which is enough to make this
  // another user.
  await user.login({ userInfo: account("manager"), serve: { ...serve(), port: String(other.port) } });
  expect(fake.stored.has("collectInfo")).toBe(false);
});

/**
 * A question, which `call` may send again with a new session, unlike a change.
 */
const searched = () => searchDevice({ searchText: "0139" });

test("what is asked while the application comes back waits for its session", async () => {
  startApplication();
  await logIn("manager");
  await until(() => user.httpUserInfo.userGuid);
  fake.app.hide?.();
  // The camera has given its picture before the application is back.
  const early = searched();
  const login = holdBack("UserLogin");
  fake.app.show?.();
  const asked = searched();
  const goOn = vi.fn();
  user.goLogin(goOn);
  await login.arrived;
  // While the login is under way `goLogin` shows a mask, and neither asks the user to log in nor
  // goes on.
  expect([fake.modals, goOn.mock.calls, fake.loading]).toEqual([[], [], true]);
  login.release();
  await until(() => goOn.mock.lastCall);
  expect([fake.modals, fake.loading]).toEqual([[], false]);
  expect((await early).devicesArray).not.toHaveLength(0);
  expect((await asked).devicesArray).not.toHaveLength(0);
});

test("a login that the network has lost is renewed until it succeeds, with the window's own account", async () => {
  startApplication();
  await logIn("manager");
  // Another window has logged in meanwhile.
  await saveLogin("httpInfo", { ...account("dispatcher"), ...serve(), platformType: 1, isRemember: false });
  fake.app.hide?.();
  const request = vi.spyOn(phone.network, "request").mockImplementation(() => ({
    done: Promise.reject({ errMsg: "request:fail" }),
    // Rejected inside the mock's implementation, so there is a new failure for each attempt.
    abort() {},
  }));
  fake.app.show?.();
  // Waits for the session like a question, but is given up with `isUnsent` if there is still none.
  // The failure is caught here at once, as it occurs while the clock runs below.
  const change = companyApplicationAdd({ companyId: 1024 }).catch((failure) => failure);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await change).toHaveProperty("isUnsent", true);
  request.mockRestore();
  const login = vi.spyOn(phone.network, "request");
  // Two seconds are enough for the next attempt, even after a minute of failures.
  await vi.advanceTimersByTimeAsync(2000);
  expect(login).toHaveBeenCalled();
  await until(() => user.httpUserInfo.userGuid);
  expect(user.httpUserInfo.userName).toBe("manager");
});

test.each([
  [403, 1],
  [601, 1],
  [503, 5],
])("after a return a login that is answered by status %i alone is sent %i times in 9 s", async (statusCode, times) => {
  startApplication();
  await logIn("manager");
  fake.app.hide?.();
  // The body is empty, so the status is all that the decision can rest on: 503 is worth another
  // try, 403 and 601 are not.
  const done = Promise.resolve({ statusCode, data: new Uint8Array(), header: {} });
  const request = vi.spyOn(phone.network, "request").mockReturnValue({ done, abort() {} });
  fake.app.show?.();
  await vi.advanceTimersByTimeAsync(9000);
  expect(request).toHaveBeenCalledTimes(times);
});

/** Logs in, has the platform forget that, and counts what it is asked from then on. */
async function loseSession() {
  await logIn("manager");
  // With the permits in, their request can't get into the count that begins below.
  await until(() => user.permitInfo);
  const asked: Record<string, number> = {};
  // Returns nothing, which holds no request back.
  platform.onRequest = (name) => {
    asked[name] = (asked[name] ?? 0) + 1;
  };
  // The window still has its token, so it learns of the loss from the refusal of its next request.
  platform.sessions.clear();
  return asked;
}

test("when the platform has forgotten the session, all who ask get their answers from one new one", async () => {
  const asked = await loseSession();
  const name = "Steppe Logistics";
  // All four are sent with the old session and refused, yet together they may cause just one
  // `UserLogin`.
  const questions = [searched(), getCarTree({}), getSetupTicket({}), getInfo({ name })] as const;
  expect(await Promise.all(questions)).toMatchObject([
    { devicesArray: expect.any(Array) },
    expect.arrayContaining([expect.objectContaining({ text: name })]),
    { all: 2 },
    { data: { data: { name } } },
  ]);
  expect(asked.UserLogin).toBe(1);
});

test("with status 600 the platform refuses in another message", async () => {
  const refuseNext = (code: number) => {
    const reply = { statusCode: 600, data: encodeMessage(ErrorSchema, { code }), header: {} };
    // Used up by one request; those after it reach the platform, as the repeated search below has
    // to.
    vi.spyOn(phone.network, "request").mockReturnValueOnce({ done: Promise.resolve(reply), abort() {} });
  };
  refuseNext(673);
  expect(await logIn("manager")).toEqual({ err: t("permission.673") });
  await logIn("manager");
  await until(() => user.permitInfo);
  // For a question this code means an expired session: `call` has it replaced and asks once more,
  // so the caller sees only the second answer.
  refuseNext(1008);
  expect((await searched()).devicesArray).toBeDefined();
});

const file = { path: "a.jpg", size: 7 };
test.each([
  ["request to join", () => companyApplicationAdd({ companyId: 1024 }), { code: 10002 }, { success: true }],
  [
    "picture of a work order",
    () => uploadSingleChunkFile({ hash: "abc", name: "a.jpg", url: "a.jpg", file, seq: "1" }),
    { errCode: 10002 },
    { fileName: "abc.jpg" },
  ],
  [
    "picture of a driver",
    () => uploadDriverImage({ tempFilePaths: ["a.jpg"] }),
    { data: { code: 1008 } },
    { data: { code: 200 } },
  ],
])("a %s isn't sent again with the new session, which the next try finds", async (_, send, refusal, done) => {
  const asked = await loseSession();
  // The refusal reaches the caller, in a form that differs by service, while a new session is
  // already being opened. The next `send` waits for that one.
  expect(await send()).toMatchObject(refusal);
  expect(await send()).toMatchObject(done);
  // Two in all, the refused one and the repeated one; a change sent again behind the caller's back
  // would make it three.
  expect(Object.entries(asked)).toContainEqual([expect.stringMatching(/companyApplication.add$|^upload|File$/), 2]);
});

test("a question that the network has failed to send is asked again, a change isn't", async () => {
  await logIn("manager");
  const request = vi.spyOn(phone.network, "request");
  // The rejection arises when the request is made; one prepared beforehand could count as
  // unhandled before anybody takes it.
  const lose = () =>
    request.mockImplementationOnce(() => ({ done: Promise.reject({ errMsg: "request:fail" }), abort() {} }));
  lose();
  await expect(companyApplicationAdd({ companyId: 1024 })).rejects.toThrow("request:fail");
  expect(request).toHaveBeenCalledOnce();
  lose();
  lose();
  const found = searched();
  // One request for the change, two lost ones and the one that succeeds make four.
  await until(() => request.mock.calls.length === 4);
  expect((await found).devicesArray).not.toHaveLength(0);
});

test("who can't be logged in again hears why, and the platform isn't asked to try it over and over", async () => {
  const asked = await loseSession();
  // The stored password no longer fits, so the login that should replace the session is refused.
  Object.assign(platform.users[0] ?? {}, { digest: "changed" });
  // The second search has to fail without another login, which the count below confirms.
  expect([(await searched()).errCode, (await searched()).errCode, user.token]).toEqual([1008, 1008, null]);
  expect(asked.UserLogin).toBe(1);
});

test("an answer that comes after a logout brings no session back", async () => {
  await loseSession();
  const late = holdBack("SearchDeviceNameIdInfo");
  const found = searched();
  await late.arrived;
  user.logout();
  late.release();
  // `logout` keeps the account, so the search still gets its refusal; but the expired session must
  // not be replaced, and `coming` stays undefined.
  expect([(await found).errCode, user.coming, user.token]).toEqual([1008, undefined, null]);
});

test("what one user has asked for is never answered to the next", async () => {
  await logIn("manager");
  const tree = holdBack("GetUserGroupsInfo");
  const taken = vi.fn();
  getCarTree({ userName: "manager" }).then(taken);
  await tree.arrived;
  user.logout();
  // Unlike `logout`, this sets the account to null, by which `call` sees that the answer is
  // nobody's any more.
  user.SET_USER_LOGOUT();
  await logIn("dispatcher");
  tree.release();
  // A later question has been answered by now, which gave the manager's tree time to arrive and be
  // dropped.
  expect((await searched()).devicesArray).toBeDefined();
  expect(taken).not.toHaveBeenCalled();
});

test("who turns to a recorder while his session comes back has none there, nor loses the recorder's functions", async () => {
  await saveLogin("httpInfo", { ...account("manager"), ...serve(), platformType: 1, isRemember: false });
  applyAppType(3);
  startApplication();
  fake.app.hide?.();
  const login = holdBack("UserLogin");
  const request = vi.spyOn(phone.network, "request");
  fake.app.show?.();
  await login.arrived;
  // Turns to the recorder while the login is held, so its answer comes to a window that has no use
  // for it.
  applyAppType(1);
  user.setWifiPermission("02,09");
  login.release();
  // The first recorded request is the login. Once its answer is in, one real `setImmediate` lets
  // the code that awaits it run to its end.
  await request.mock.results[0]?.value.done;
  await new Promise((resolve) => setImmediate(resolve));
  expect([user.token, user.permitInfo, user.coming]).toEqual([null, "02,09", undefined]);
});

test("what waits for a session that its user has ended is not asked at all", async () => {
  startApplication();
  await logIn("manager");
  fake.app.hide?.();
  const taken = vi.fn();
  // Waits for the session that the return would bring, and has not been sent.
  searched().then(taken);
  user.logout();
  user.SET_USER_LOGOUT();
  const request = vi.spyOn(phone.network, "request");
  await new Promise((resolve) => setImmediate(resolve));
  // Neither sent nor settled: `call` compares the accounts after its wait and returns a promise
  // that stays pending.
  expect([request.mock.calls, taken.mock.calls]).toEqual([[], []]);
});

test("who leaves a link's page while his own session comes back doesn't wait for that any more", async () => {
  startApplication();
  await logIn("manager");
  fake.app.hide?.();
  const login = holdBack("UserLogin");
  fake.app.show?.();
  await login.arrived;
  const linked = user.codeLogin({ data: { ...account("dispatcher"), ...serve() } });
  // Overtakes both logins, the held one and the link's, and leaves nobody whose session could be
  // awaited.
  user.SET_ACCOUNT(null);
  login.release();
  await linked;
  expect(user.coming).toBeUndefined();
});

test("who has logged out is not logged in by a return, not even after a restart", async () => {
  startApplication();
  await logIn("manager");
  await saveLogin("httpInfo", { ...account("manager"), ...serve(), platformType: 1, isRemember: false });
  user.logout();
  user.SET_USER_LOGOUT();
  // Plays the restart: the stores begin anew while the phone's storage stays, so the account is
  // null because of the stored `hasLoggedOut`.
  setActivePinia(createPinia());
  user = useUserStore();
  startApplication();
  const request = vi.spyOn(phone.network, "request");
  fake.app.hide?.();
  fake.app.show?.();
  await readLogin("httpInfo");
  await user.goLogin();
  // The one dialog comes from `goLogin`; the stored login of the manager has led to no request.
  expect([fake.modals.length, request.mock.calls]).toEqual([1, []]);
});

test("who has logged in by a one-time code reaches recorders too, and comes back from the background", async () => {
  startApplication();
  // Another user's record, which `codeLogin` has to replace, or the return could bring the
  // manager.
  await saveLogin("httpInfo", { ...account("manager"), ...serve(), platformType: 1, isRemember: false });
  const installer = platform.users.find(({ userName }) => userName === "installer");
  const data = { username: "installer", password: installer?.encryptedPwd, ...serve() };
  expect(await user.codeLogin({ data })).toBe(true);

  const callJSResult = vi.fn();
  // The tool logs in by itself with what the session has kept, here the encrypted password, which
  // `loginType` marks as such.
  const { wsUserName: username, wsPwd: password } = user.wsInfo;
  const tool = { connect: network.socket, url: user.loginIp, username, password, setSessionId() {}, callJSResult };
  const deviceId = () => String(platform.vehicles[0]?.deviceId);
  remoteRecorder({ ...tool, loginType: user.loginType, deviceId, callJSResult_Status() {} }).getCmd("$WEB3VERSION");
  await until(() => callJSResult.mock.lastCall);

  await until(() => user.httpUserInfo.userGuid);
  fake.app.hide?.();
  fake.app.show?.();
  await until(() => user.httpUserInfo.userGuid);
  expect(user.httpUserInfo.userName).toBe("installer");
});

test("the latest login or logout decides, whenever the others are answered", async () => {
  const first = holdBack("UserLogin");
  const overtaken = logIn("manager");
  await first.arrived;
  // Passes although the manager's login is still held, as `holdBack` stops one request.
  expect(await logIn("dispatcher")).toBe(true);
  first.release();
  // An empty `err`: the login neither succeeded nor has anything to tell the user, because a later
  // one took its place.
  expect(await overtaken).toEqual({ err: "" });
  expect(user.httpUserInfo.userName).toBe("dispatcher");

  const search = holdBack("SearchDeviceNameIdInfo");
  const found = searchDevice({ searchText: "0139" });
  await search.arrived;
  user.logout();
  search.release();
  // The account is still the same after `logout`, so the answer is delivered, but it must not
  // bring the token back.
  expect((await found).devicesArray).not.toHaveLength(0);
  expect(user.token).toBeNull();
});
