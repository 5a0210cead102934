// @vitest-environment happy-dom
import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, test, vi } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { heldReply, replies, settled } from "../../../test/settled.ts";
import { phone as device } from "../../phone/phone.ts";
import * as api from "../platform/services.ts";
import { loadTexts, t } from "../texts.ts";
import { isHapticEnabled } from "../web/haptics.ts";
import CompanyPage from "./company/CompanyPage.vue";
import StoredLog from "./logs/StoredLog.vue";
import PersonInfo from "./PersonInfo.vue";
import RegisterPage from "./RegisterPage.vue";
import SettingsPage from "./SettingsPage.vue";

// Every page here calls the platform through this module, so the tests decide each reply and can
// read what was sent.
vi.mock("../platform/services.ts");

/**
 * What the pages must send when "abc" is typed as the password; the typed text itself must not
 * appear in a request.
 */
const DIGEST_OF_ABC = "900150983cd24fb0d6963f7d28e17f72";

let phone: ReturnType<typeof useFakePhone>;
beforeEach(async () => {
  // Drops the replies and recorded calls of the test before, so that lastCall refers to the
  // running test alone.
  vi.resetAllMocks();
  setActivePinia(createPinia());
  phone = useFakePhone();
  await loadTexts("zh-Hans");
});

test("the company page reads join codes, applies, and lists the applications by their state", async () => {
  // Each state gets a list of one application: A waits, B has passed, C has failed.
  const [wait, pass, fail] = ["A", "B", "C"].map((companyName) => [{ companyName }]);
  replies(api.getCompanyApp, { wait, pass, fail }, { wait, pass, fail }, { code: 10002 });
  // The replies are used up in order, one for each application that is really sent. The first join
  // below sends none, so code 10559 belongs to "_12x", code 1 to "North_Fleet_1024" and the
  // success to the last join.
  replies(api.companyApplicationAdd, { code: 10559 }, { code: 1 }, { success: true });
  const { tap, texts, find } = mounted(CompanyPage);
  // Hands the code to the page's h5Qrcode hook, as a scan would, then applies. It returns the
  // company name shown, the id sent last and the newest toast; the id stays that of an earlier
  // call if this one sends nothing.
  async function join(code: string) {
    phone.page.h5Qrcode?.({ code });
    await tap("[id$=btn-addCompany]");
    await settled();
    const asked = vi.mocked(api.companyApplicationAdd).mock.lastCall?.[0].companyId;
    return [(find("input") as HTMLInputElement).value, asked, phone.toasts.at(-1)];
  }
  // Without a "_" the code gives neither a name nor an id, so nothing is sent and the user is told
  // to scan first.
  expect(await join("ABC")).toEqual(["", undefined, "请先扫码"]);
  expect(texts("[id*=text-companyName]")).toEqual(["A", "C", "B"]);
  // The third tab shows only B, which has passed, while the first tab still counts all three.
  await tap("[role=tab]:nth-child(3)");
  await settled();
  expect([texts("[id*=text-companyName]"), texts("[role=tab]")[0]]).toEqual([["B"], "全部(3)"]);

  // The text after the "_" is "12x", which is no decimal number, so toCompanyId makes it 0.
  expect(await join("_12x")).toEqual(["", 0, "加入申请已经存在"]);
  // The code is split at its last "_", which leaves the name "North_Fleet" whole and gives the id
  // 1024.
  expect(await join("North_Fleet_1024")).toEqual(["North_Fleet", 1024, "未知错误-1"]);
  // A code without "_" clears the name but keeps the id read before, so this application goes out
  // with 1024 again.
  expect(await join("ABC")).toEqual(["", 1024, "加入成功"]);
  expect(phone.stored.get("companyID")).toBe("1024");
  expect(phone.modals).toMatchObject([{ content: t("login.notLogin") }]);
});

test("a registration asks for its fields in turn, sends a digest, and ends on the login page", async () => {
  const id = "#src-pagesE-views-register-index-";
  const { tap, type } = mounted(RegisterPage);
  // Saves before each field is filled, so every round must complain about the first field that is
  // still empty. That gives four toasts, in the order of the fields.
  for (const field of ["account", "password", "phone", "realName"]) {
    await tap(`${id}btn-save`);
    await type(`${id}input-${field}`, "abc");
  }
  // The registration sends this id as 12, whereas the company page turns "12x" into 0.
  phone.page.h5Qrcode?.({ code: "North_12x" });
  replies(api.getRegister, new Error("cut"), { success: true });
  // The first save is answered with an error. The second succeeds, and its wait ends 1 ms before
  // the 2000 ms after which loginAfter leaves the page.
  for (const wait of [15_000, 1999]) {
    await tap(`${id}btn-save`);
    await settled(wait);
  }
  // Takes the toasts of the two saves out of the list, so that the next line sees just the four
  // complaints.
  expect(phone.toasts.splice(4)).toEqual([t("errMsg.unanswered"), "注册成功"]);
  expect(phone.toasts.join()).toBe("账户不能为空,密码不能为空,手机号不能为空,真实姓名不能为空");
  expect(vi.mocked(api.getRegister).mock.lastCall).toEqual([
    { userName: "abc", password: DIGEST_OF_ABC, realName: "abc", phoneNumber: "abc", companyId: 12, platformType: 2 },
  ]);
  expect(phone.moves).toEqual([]);
  await settled(1);
  expect(phone.moves).toEqual(["reLaunch /pages/login/index"]);
});

test("a changed account forgets the stored logins; a new password must be typed twice", async () => {
  const id = "#src-pagesE-views-person-personInfo-";
  for (const key of ["httpInfo", "httpInfoList"]) phone.stored.set(`storage_${key}`, "{}");
  replies(api.getPersonally, { id: 5, userName: "ann", realName: "Ann", phoneNumber: "1" });
  replies(api.getUpdatePersonally, { code: 10002 }, { success: true });
  const { tap, type } = mounted(PersonInfo);
  await settled();
  // The first three pairs are refused on the page: a blank password, a missing repetition and a
  // differing one. An empty password is sent as "" whatever the repetition holds, and meets the
  // reply 10002; the last pair is sent as a digest and succeeds.
  for (const [password, again] of [
    [" ", " "],
    ["abc", ""],
    ["abc", "abd"],
    ["", "abd"],
    ["abc", "abc"],
  ] as const) {
    await type(`${id}input-userPwd`, password);
    await type(`${id}input-userConfirmPwd`, again);
    await tap(`${id}btn-save`);
    await settled();
  }
  expect(phone.toasts).toEqual(["密码不能为空", "请输入确认密码", "两次输入的密码不一致", "未登录用户", "修改成功"]);
  expect(vi.mocked(api.getUpdatePersonally).mock.calls.flat()).toEqual(
    ["", DIGEST_OF_ABC].map((password) => ({ id: 5, realName: "Ann", phoneNumber: "1", password })),
  );
  await settled(2000);
  expect([...phone.stored.keys()].filter((key) => key.includes("httpInfo"))).toEqual([]);
  expect(phone.moves).toEqual(["reLaunch /pages/login/index"]);
});

test("a slow account page takes no changes before it is read, and one that was left leads nowhere", async () => {
  const id = "#src-pagesE-views-person-personInfo-";
  phone.stored.set("storage_httpInfo", "{}");
  // Holds the request open until the test calls account with the reply.
  const account = heldReply(api.getPersonally);
  const { tap, find, unmount } = mounted(PersonInfo);
  const isLocked = () => find(`${id}view-form`).hasAttribute("inert");
  await settled(3000);
  expect(isLocked()).toBe(true);
  // The form is still locked, so this tap must have no effect; the toasts at the end hold only the
  // one from the later save.
  await tap(`${id}btn-save`);
  await account({ id: 5, userName: "ann", realName: "Ann", phoneNumber: "1" });
  expect(isLocked()).toBe(false);

  const answer = heldReply(api.getUpdatePersonally);
  await tap(`${id}btn-save`);
  // The page is gone before its save is answered. The success is still told and the stored login
  // forgotten, but loginAfter finds the page no longer on top and does not move.
  unmount();
  await answer({ success: true });
  await settled(2000);
  expect([phone.moves, phone.toasts, phone.stored.has("storage_httpInfo")]).toEqual([[], ["修改成功"], false]);
});

test("an account that nobody tells can be filled in after 15 s, and a late answer undoes nothing", async () => {
  const id = "#src-pagesE-views-person-personInfo-";
  const account = heldReply(api.getPersonally);
  const { find, type } = mounted(PersonInfo);
  // After 15 s without an answer the form is unlocked and the timeout told, so the user isn't shut
  // out.
  await settled(15_000);
  expect(find(`${id}view-form`).hasAttribute("inert")).toBe(false);
  await type(`${id}input-realName`, "Ann");
  // The late account says "Anna", but the "Ann" typed meanwhile must stay.
  await account({ id: 5, userName: "ann", realName: "Anna", phoneNumber: "1" });
  expect((find(`${id}input-realName`) as HTMLInputElement).value).toBe("Ann");
  expect(phone.toasts).toEqual([t("errMsg.timeout")]);
});

test("the haptic switch is stored at once, and the link opens the menu editor", async () => {
  const { tap } = mounted(SettingsPage);
  const states: boolean[] = [];
  // The state is read after each tap: the first tap on the switch must have turned it on by then
  // and the second off again. The last control only opens the menu editor and leaves the switch
  // alone.
  for (const control of ["view-settingItem-0-1", "btn-switch-0-1", "btn-switch-0-1", "view-settingItem-0-0"]) {
    await tap(`#src-pagesE-components-customSetting-${control}`);
    states.push(isHapticEnabled());
  }
  expect(states).toEqual([false, true, false, false]);
  expect(phone.moves).toEqual(["navigateTo /pagesE/views/setting/permission"]);
});

test("the log is read at every showing, keeps its highlight, and is exported as it was written", async () => {
  const offer = vi.spyOn(device.files, "offer");
  const { tap, texts } = mounted(StoredLog);
  // Replaces the stored log, then fires the page's show hook, which must read it anew.
  async function show(...entries: string[]) {
    phone.stored.set("storage_print_log", JSON.stringify(entries));
    phone.page.show?.();
    await settled();
  }
  // The second entry looks like markup on purpose: it must be shown literally, and exported with
  // its "&amp;" unchanged.
  await show("one\n", "<b>&amp;\n");
  await tap(".block > :nth-child(2)");
  // A line is added after the highlighted one, and the highlight must stay where it was.
  await show("one\n", "<b>&amp;\n", "three\n");
  expect(texts(".target")).toEqual(["<b>&amp;"]);
  await tap(".van-button");
  expect(offer.mock.lastCall?.[0]).toBe("log.txt");
  expect(offer.mock.lastCall?.[1]).toMatch(/^ one\n {2}<b>&amp;\n {2}three\n /);
});
