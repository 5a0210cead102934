// @vitest-environment happy-dom

import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, test, vi } from "vitest";
import { nextTick } from "vue";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { settled } from "../../../test/settled.ts";
import { QlcsLogInResponseSchema } from "../../protocol/platform/gen/provisional_pb.ts";
import { encodeMessage } from "../../protocol/platform/messages.ts";
import { useAppStore } from "../edition/appStore.ts";
import { settings } from "../edition/settings.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { useUserStore } from "../platform/userStore.ts";
import { type PlatformLogin, readLogin, saveLogin } from "../storage/logins.ts";
import { loadTexts, t } from "../texts.ts";
import LoginPage from "./LoginPage.vue";

// Vitest hoists both mocks above the imports, so the page and the stores load with them in place.
vi.mock("../platform/services.ts", () => ({ getCarTree: async () => false }));
// Only `updateOpen` is replaced; whatever else the module exports stays real, such as the
// `appType` that the link store starts with.
vi.mock("../edition/edition.ts", async (original) => ({ ...(await original<object>()), updateOpen: true }));

/**
 * What the storage should hold after a remembered platform login: the tests store it as it is, and
 * one compares the record written by the page with it field by field.
 */
const saved: PlatformLogin = {
  username: "ann",
  password: "secret",
  platformType: 1,
  ip: "10.0.0.1",
  port: "8337",
  isRemember: true,
};

/**
 * Set anew for each test: the phone in `beforeEach`, the other two in `openPage`, so neither may
 * be used before the page is open.
 */
let phone: ReturnType<typeof useFakePhone>;
let user: ReturnType<typeof useUserStore>;
let page: ReturnType<typeof mounted>;

beforeEach(async () => {
  // The clock has to be fake before the page is mounted, as waits such as the login's 10 s are
  // then run by `settled(ms)`.
  vi.useFakeTimers();
  phone = useFakePhone();
  // A name without "unknown" in it counts as a network that is present, so the recorder login
  // finds its Wi-Fi at once.
  phone.zanthe.answers.getWifi = { wifiName: "TVK_1" };
  await loadTexts("en");
});

/**
 * Without `appType` nothing is stored, and the page has to choose by the language. Each call
 * brings a fresh Pinia, while `phone.stored` lasts through the test: a second call acts like a new
 * start of the application on the same phone.
 */
async function openPage(appType?: number) {
  if (appType) phone.stored.set("storage_appType", `${appType}`);
  setActivePinia(createPinia());
  user = useUserStore();
  // Logins succeed without a request, until `answerLogins` puts the real action back.
  vi.spyOn(user, "login").mockResolvedValue(true);
  page = mounted(LoginPage);
  phone.page.show?.();
  await settled();
}

const find = <E extends HTMLElement>(name: string) => document.querySelector<E>(`#src-views-login-${name}`);
const field = (name: string) => find<HTMLInputElement>(`input-${name}`)?.value;
/**
 * Setting `value` alone tells Vue nothing; the input event carries the text into the page's state.
 * A missing field throws here instead of failing later in an unrelated expectation.
 */
async function type(name: string, text: string) {
  const input = find<HTMLInputElement>(`input-${name}`);
  if (!input) throw new Error(`No field ${name}`);
  input.value = text;
  input.dispatchEvent(new Event("input"));
  await nextTick();
}
/**
 * A selector that matches nothing is passed over silently, so what follows has to show that the
 * click worked.
 */
async function click(selector: string) {
  document.querySelector<HTMLElement>(selector)?.click();
  await settled();
}
/**
 * The event goes straight to the form, so a login can also be sent while the button is still busy.
 */
async function submit() {
  document.querySelector("form")?.dispatchEvent(new Event("submit"));
  await settled();
}
/** Has the platform accept each login when the test says so. */
function answerLogins() {
  // One entry for each request, in the order sent: calling `answers[1]` accepts the second and
  // leaves the first waiting.
  const answers: (() => void)[] = [];
  const accepted = encodeMessage(QlcsLogInResponseSchema, { sessionId: "s1" });
  phone.respond = () => new Promise((answer) => answers.push(() => answer(accepted)));
  // The stub from `openPage` has to go first, so this works only after it. The new spy calls
  // through and merely records.
  vi.mocked(user.login).mockRestore();
  vi.spyOn(user, "login");
  return answers;
}
/**
 * Undefined when there is no button, so that a missing button passes neither for busy nor for
 * free.
 */
const isBusy = () => find("btn-login")?.classList.contains("van-button--loading");
const failure = () => document.querySelector(".failure")?.textContent;

test("the recorder login is ready to go, and ends at the home page once the link is up", async () => {
  await openPage();
  expect([field("wifiName"), field("wifiUsername")]).toEqual(["TVK_1", "admin"]);
  expect(field("wifiPassword")).toBe(settings.wifiPassword);

  await submit();
  expect(isBusy()).toBe(true);
  expect(phone.zanthe.callsOf("clientConnect")).toEqual([{ ip: "192.168.161.1", port: 8640 }]);
  // Code 0 runs `startSession`, which gives `loginRom` a new number; up to then the login can only
  // wait.
  phone.zanthe.emit("clientConnect", { code: 0 });
  await settled();
  expect(phone.moves).toEqual(["reLaunch /pages/home/index"]);
  expect(user.wifiInfo.username).toBe("admin");
  // The watch on the phone's Wi-Fi runs from the login on, as the home page needs the link to come
  // back with the network.
  expect(useTcpStore().wifiInterval).not.toBeNull();
});

test("a recorder that isn't there frees the button after 10 s, says what to do, and may still answer later", async () => {
  await openPage();
  await submit();
  // One millisecond short of the limit, and then the last one, so that the test pins the 10 s
  // exactly.
  await settled(9999);
  expect([isBusy(), failure()]).toEqual([true, undefined]);
  await settled(1);
  expect([isBusy(), failure()]).toEqual([false, expect.stringContaining(t("login.joinWifi"))]);
  await submit();
  expect([isBusy(), failure()]).toEqual([true, undefined]);
  phone.zanthe.emit("clientConnect", { code: 0 });
  await settled();
  // Two attempts were made, but the one link leads to the home page only once.
  expect(phone.moves).toHaveLength(1);
});

test("who turns to the platform meanwhile is not taken to the recorder", async () => {
  await openPage();
  await submit();
  await click("#src-views-login-slider-modeSwitch");
  // The choice is stored at the switch itself, without waiting for a login to succeed.
  expect([isBusy(), useAppStore().window.appType, phone.stored.get("storage_appType")]).toEqual([false, 3, "3"]);
  phone.zanthe.emit("clientConnect", { code: 0 });
  await settled();
  expect(phone.moves).toEqual([]);
});

test("who turns to the recorder meanwhile, or leaves, is not taken to the platform", async () => {
  await saveLogin("httpInfo", saved);
  await openPage(3);
  const answers = answerLogins();
  await submit();
  await click("#src-views-login-slider-modeSwitch");
  await submit();
  answers[0]?.();
  await settled();
  // Busy here is the recorder login, which still waits for its link; the late answer to the
  // platform login neither frees the button nor leaves a token.
  expect([isBusy(), useAppStore().window.appType, phone.moves, user.token]).toEqual([true, 1, [], null]);

  await click("#src-views-login-slider-modeSwitch");
  await submit();
  page.unmount();
  answers[1]?.();
  await settled();
  // Two requests from three submits: the one in the middle went to the recorder. The answer after
  // the unmount leaves neither account nor token.
  expect([answers.length, phone.moves, user.account, user.token]).toEqual([2, [], null, null]);
});

test("who chooses another login or server meanwhile is not logged in with the one before", async () => {
  await saveLogin("httpInfo", saved);
  await saveLogin("loginInfo", [saved]);
  await openPage(3);
  const answers = answerLogins();
  // The remembered login equals the one that waits, and nothing is typed into the popup: choosing
  // is enough to end the wait, even if nothing changes. The first round must free the button and
  // leave no token for the second to start alike.
  for (const choice of [".history .login", "#src-components-l-popup-btn-confirm"]) {
    await submit();
    find("input-username")?.dispatchEvent(new Event("focus"));
    await click("#src-views-login-btn-setServerIp");
    await click(choice);
    answers.pop()?.();
    await settled();
    expect([isBusy(), phone.moves, user.token]).toEqual([false, [], null]);
  }
});

test("a link that opens over the page is not left for a login that waited, but a glance at another application ends none", async () => {
  await saveLogin("httpInfo", saved);
  await openPage(3);
  const answers = answerLogins();
  await submit();
  // Hidden but not covered is how a glance at another application looks: the login goes on, and
  // its account is already set while the answer is due.
  phone.page.hide?.();
  expect([isBusy(), user.account?.userInfo.username]).toEqual([true, "ann"]);
  // Now another page lies on top, so the same hide event ends the login and takes the account
  // back.
  page.cover();
  phone.page.hide?.();
  answers[0]?.();
  await settled();
  expect([isBusy(), phone.moves, user.account]).toEqual([false, [], null]);
});

test("the first start depends on the language, the next ones on the last choice", async () => {
  await loadTexts("zh-Hans");
  await openPage();
  expect(useAppStore().window.appType).toBe(3);
  page.unmount();
  // The texts are still Chinese, which alone would give 3 again; the stored 1 wins.
  await openPage(1);
  expect(useAppStore().window.appType).toBe(1);
});

test("a platform login keeps its record, and clears what another user has left", async () => {
  // These two are the leftovers of another user, put there before the page opens.
  await saveLogin("userLocal", { user: "bob", pwd: "x" });
  phone.stored.set("collectInfo", "[]");
  await openPage(3);
  const answers = answerLogins();
  await submit();
  // No server has been stored or entered yet, so the submit ends in this message.
  expect(phone.toasts).toEqual([t("login.ipNotEmpty")]);

  await click("#src-views-login-btn-setServerIp");
  const server = { ip: "10.0.0.1", port: "8337" };
  // The keys serve twice, as the ends of the fields' ids and as the names in the stored record.
  for (const [name, value] of Object.entries(server)) {
    const input = document.querySelector<HTMLInputElement>(`#src-components-l-popup-input-${name}`);
    if (input) input.value = value;
    input?.dispatchEvent(new Event("input"));
  }
  await click("#src-components-l-popup-btn-confirm");
  expect(JSON.parse(phone.stored.get("ipLocal") ?? "")).toEqual([server]);
  await type("username", "ann");
  await type("password", "secret");
  await click("#src-views-login-checkbox-rememberPassword");
  await submit();
  answers[0]?.();
  await settled();

  expect(user.login).toHaveBeenCalledWith({
    userInfo: { username: "ann", password: "secret", platformType: 1 },
    serve: server,
  });
  expect(phone.moves).toEqual(["reLaunch /pages/home/index"]);
  expect(phone.stored.has("collectInfo")).toBe(false);
  expect(await readLogin("httpInfo")).toEqual(saved);
  expect(await readLogin("loginInfo")).toEqual([saved]);
  // `readLogin` has just given the password back, yet no stored value may show it as plain text.
  expect([...phone.stored.values()].join()).not.toContain("secret");
});

test("a refused login says why and can be tried again", async () => {
  await saveLogin("httpInfo", saved);
  await openPage(3);
  // The two ways to be refused: with a reason, which is shown as it is, and with a bare false,
  // which gets the general text.
  vi.mocked(user.login).mockResolvedValueOnce({ err: "Wrong password" }).mockResolvedValueOnce(false);
  await submit();
  await submit();
  expect(phone.toasts).toEqual(["Wrong password", t("errMsg.err3")]);
  expect([isBusy(), phone.moves]).toEqual([false, []]);
});

test("the last login fills the form, and the remembered ones are offered under the name", async () => {
  const other = { ...saved, username: "bob", password: "pw", ip: "10.0.0.2" };
  // Not remembered, and still the form is filled from it: `isRemember` doesn't keep the last login
  // from coming back.
  await saveLogin("httpInfo", { ...saved, isRemember: false });
  await saveLogin("loginInfo", [saved, other]);
  await openPage(3);
  expect([field("username"), field("password")]).toEqual(["ann", "secret"]);

  const names = () => [...document.querySelectorAll(".history .login")].map((entry) => entry.firstChild?.textContent);
  find("input-username")?.dispatchEvent(new Event("focus"));
  await nextTick();
  // The flag `s` lets the dot cross line breaks in the entries' text; the order is that of the
  // stored list.
  expect(names().join()).toMatch(/ann.*bob/s);
  await click(".history li:last-child .login");
  await settled(100);
  expect([field("username"), field("password"), find<HTMLInputElement>("box-serverIp")?.value]).toEqual([
    "bob",
    "pw",
    "10.0.0.2",
  ]);

  find("input-username")?.dispatchEvent(new Event("focus"));
  await nextTick();
  await click(".history li:last-child .icon-button");
  expect(await readLogin("loginInfo")).toEqual([saved]);
  find("input-username")?.dispatchEvent(new Event("blur"));
  // The check comes 200 ms after the blur, which leaves the list time to close.
  await settled(200);
  expect(names()).toEqual([]);
});

test("a remembered password stays with its own server", async () => {
  // The same user name on two servers, so only the address can tell which password belongs.
  const other = { ...saved, ip: "10.0.0.2", password: "pw" };
  await saveLogin("httpInfo", saved);
  await saveLogin("loginInfo", [saved, other]);
  await openPage(3);
  const turnTo = async (ip: string) => {
    await click("#src-views-login-btn-setServerIp");
    const input = document.querySelector<HTMLInputElement>("#src-components-l-popup-input-ip");
    if (input) input.value = ip;
    input?.dispatchEvent(new Event("input"));
    await click("#src-components-l-popup-btn-confirm");
    // The password that the form shows, beside the one stored as the last login: they may differ.
    return [field("password"), (await readLogin("httpInfo"))?.password];
  };
  // A server without a remembered login empties both, so the first server's password doesn't go
  // along.
  expect(await turnTo("10.0.0.9")).toEqual(["", ""]);
  expect(await turnTo("10.0.0.2")).toEqual(["pw", "pw"]);
  await type("password", "typed");
  // What was typed by hand stays in the field, while the record takes the password remembered for
  // that server.
  expect(await turnTo("10.0.0.1")).toEqual(["typed", "secret"]);
});

test("the test account leads from the recorder login to the default platform", async () => {
  // The settings are read through getters, so the getters are replaced, before the page opens.
  vi.spyOn(settings, "testUsername", "get").mockReturnValue("tester");
  vi.spyOn(settings, "testPassword", "get").mockReturnValue("pass");
  vi.spyOn(settings, "platformName", "get").mockReturnValue("fleet.example.com");
  vi.spyOn(settings, "platformAddress", "get").mockReturnValue("10.0.0.9");
  await openPage(1);
  await type("wifiUsername", "tester");
  await type("wifiPassword", "pass");
  await submit();
  expect(vi.mocked(user.login).mock.lastCall?.[0].serve).toEqual({ ip: "10.0.0.9", port: "8337" });
  expect(phone.stored.get("storage_appType")).toBe("3");
  // The account is recognised before any link is tried: the recorder is never called.
  expect(phone.zanthe.callsOf("clientConnect")).toEqual([]);
});

test("the update check asks the server that the page shows", async () => {
  await saveLogin("httpInfo", saved);
  await openPage(3);
  // Nothing was submitted: opening the page sends this single request, with address and port from
  // the stored login.
  expect(phone.requests.map(({ url }) => url)).toEqual(["http://10.0.0.1:8337/GetIOSANDAndroidVersion"]);
});
