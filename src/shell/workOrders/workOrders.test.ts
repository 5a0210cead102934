// @vitest-environment happy-dom
import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, test, vi } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { heldReply, replies, settled } from "../../../test/settled.ts";
import { useCarStore } from "../platform/carStore.ts";
import * as api from "../platform/services.ts";
import { loadTexts, t } from "../texts.ts";
import { faultOf, toAnswers, toEntries } from "./answers.ts";
import InstallationRequest from "./InstallationRequest.vue";
import TicketUpdate from "./TicketUpdate.vue";
import WorkOrders from "./WorkOrders.vue";

// Vitest hoists this above the imports, so the mounted pages get the same mocks that the tests
// prepare through "api".
vi.mock("../platform/services.ts");

let phone: ReturnType<typeof useFakePhone>;
// Resetting the mocks drops queued replies and call counts, and a new Pinia empties the stores, so
// no test sees what another left. The Chinese messages expected below depend on the language
// loaded here.
beforeEach(async () => {
  vi.resetAllMocks();
  setActivePinia(createPinia());
  phone = useFakePhone();
  phone.files.set("_doc/picture.jpg", Uint8Array.of(1));
  await loadTexts("zh-Hans");
});

/**
 * Type 1 is a text field and type 2 a picture field. Both are required, and limits of 0 set no
 * bounds on the pictures.
 */
const text = { seq: 1, fid: 7, name: "Place", type: 1, isMust: true, sources: [], numberLower: 0, numberUpper: 0 };
const pictures = { ...text, fid: 8, name: "Photo", type: 2 };
/**
 * Numbers the values in step with the two fields above: entries("cab", "[]") gives fid 7, type 1
 * with "cab" and fid 8, type 2 with "[]". The first value therefore has to be the text and the
 * second the picture list.
 */
const entries = (...values: string[]) => values.map((value, at) => ({ fid: 7 + at, type: 1 + at, value }));

// The faults come in the order of the fields, so an empty text is told before the missing picture.
// An upper limit of 0 doesn't count, nor does one below the lower limit: with 2 and 1, two
// pictures pass. An optional field may stay empty although its lower limit is 2.
test.each([
  [{}, ["", "[]"], "Place不能为空"],
  [{ numberLower: 2, numberUpper: 3 }, ["cab", '["a"]'], "Photo至少上传2张"],
  [{ numberUpper: 1 }, ["cab", '["a","b"]'], "Photo最多上传1张"],
  [{ numberUpper: 0 }, ["cab", '["a"]'], undefined],
  [{ numberLower: 2, numberUpper: 1 }, ["cab", '["a","b"]'], undefined],
  [{ numberLower: 2, isMust: false }, ["cab", "[]"], undefined],
])("answers with %j and %j: %s", (limits, values, fault) => {
  const answers = toAnswers([text, { ...pictures, ...limits }], entries(...values));
  expect(faultOf(answers)).toBe(fault);
  // Answers that nobody edited have to go back exactly as they came.
  expect(toEntries(answers)).toEqual(entries(...values));
});

// The first row passes no value and so tests a field without an entry. The others are no JSON, or
// JSON other than a list of strings.
test.each([[], ["null"], ["[1]"], ["a.jpg"], ['"a"']])(
  "the picture entry %j is an empty answer, and goes back as it came until there are pictures",
  (value?: string) => {
    const answers = toAnswers([pictures], value ? [{ fid: 8, type: 2, value }] : []);
    expect(answers[0]?.image).toEqual([]);
    expect(toEntries(answers)[0]?.value).toBe(value ?? "[]");
    // The page edits this array in place, and toEntries has to notice: from the first picture on,
    // the list replaces the unreadable value.
    answers[0]?.image.push("b");
    expect(toEntries(answers)[0]?.value).toBe('["b"]');
  },
);

test("the list shows the newest tab's reply, keeps its tickets after an error, and deletes", async () => {
  const row = "#src-components-workorder-orderList-";
  const { tap, texts, find } = mounted(WorkOrders);
  const shown = () => texts("[id*=data-sn-]");
  // The first tab's request stays open until after the second tab has been answered, so that its
  // reply comes too late.
  const ofFirstTab = heldReply(api.getSetupTicket);
  phone.page.show?.();
  // 15 seconds are enough for the list to give up waiting and show the timeout in place of
  // tickets.
  await settled(15_000);
  expect(find("#src-views-workorder-index-component-orderList").textContent).toContain(t("errMsg.timeout"));
  const waiting = { uid: "u", sn: "waiting", modifiable: true, auditor: { name: "Ann", auditAt: "", memo: "" } };
  // The first reply is for the change of tab, the second for the repeated tap on the same tab
  // further down.
  replies(api.getSetupTicket, { all: 2, ongoing: 1, tickets: [waiting] }, { code: 10005 });
  await tap("button[role=tab]:nth-child(2)");
  await ofFirstTab({ all: 9, tickets: [{ uid: "old", sn: "old" }] });
  // The late reply with 9 tickets has changed nothing. Counts that the reply leaves out are shown
  // as 0, as in the last two tabs.
  expect([shown(), texts("button[role=tab]")]).toEqual([["waiting"], ["全部(2)", "审批中(1)", "合格(0)", "不合格(0)"]]);
  expect(texts(".labels span")).toEqual(["SN：", "车牌号：", "安装日期：", "审批人："]);

  await tap("button[role=tab]:nth-child(2)");
  await settled();
  // The refusal carries no counts, so the tab falls back to 0 while the ticket stays. splice(0)
  // then empties the toasts, so that the next check sees those of the deletions alone.
  expect([shown(), texts("button[role=tab]")[0]]).toEqual([["waiting"], "全部(0)"]);
  expect(phone.toasts.splice(0)).toEqual([t("refusal.10005")]);

  replies(api.getSetupTicket, { tickets: [waiting] }, {});
  replies(api.getDelete, new Error("cut"), { code: 10544 }, { success: true });
  // The held reply goes to the first deletion, ahead of the queued ones, which is why that one
  // waits 15 seconds. The four taps thus end in a timeout, a cut connection, a refusal and a
  // success.
  heldReply(api.getDelete); // for good
  for (const wait of [15_000, 0, 0, 0]) {
    await tap(`${row}btn-delete-0`);
    await settled(wait);
    // The loading sign must be gone after each of these outcomes, or it would block the page.
    expect(phone.loading).toBe(false);
  }
  const unanswered = t("errMsg.unanswered");
  expect(phone.toasts).toEqual([unanswered, unanswered, "不允许修改已经开始执行的工单", "删除成功"]);
  // State 0 is the first tab and 1 the second. The last two calls come from the deletions and keep
  // the state of the open tab.
  expect(vi.mocked(api.getSetupTicket).mock.calls.map(([{ state }]) => state)).toEqual([0, 1, 1, 1, 1]);
  expect(shown()).toEqual([]);
});

// Each row lists the controls to tap in order; the company needs the whole chooser, the tab a
// single tap.
test.each([
  ["company", ["open", "company-item-0", "confirm"].map((button) => `#pages-components-Popup-btn-${button}`)],
  ["tab", ["button[role=tab]:nth-child(2)"]],
])("another %s never shows the tickets of the one before", async (_, controls) => {
  const { tap, texts } = mounted(WorkOrders);
  replies(api.getCompanyList, { setupCompanyList: [{ id: 1, name: "North" }] });
  replies(api.getNoticePersonally, {});
  replies(api.getSetupTicket, { all: 1, tickets: [{ uid: "u", sn: "other", auditor: {} }] });
  phone.page.show?.();
  await settled();
  expect(texts("[id*=data-sn-]")).toEqual(["other"]);
  // Holding the reply back makes the state between the two lists visible.
  const answer = heldReply(api.getSetupTicket);
  for (const control of controls) {
    await tap(control);
    await settled();
  }
  const list = "#src-views-workorder-index-component-orderList";
  // Counts the skeleton, the tickets and the empty sign in this order. [1, 0, 0] means still
  // loading with the old tickets gone, and [0, 0, 1] an answer without tickets.
  const state = () => ["van-skeleton", "list > *", "van-empty"].map((part) => texts(`${list} .${part}`).length);
  expect(state()).toEqual([1, 0, 0]);
  await answer({});
  expect(state()).toEqual([0, 0, 1]);
});

test("an update waits for its template, and stays with its edits until it is saved", async () => {
  const id = "#src-views-workorderUpdate-";
  const ticket = { uid: "u", sn: "1", plateNumber: "A", templateUid: "t", setupTicketEntries: entries("cab", '["a"]') };
  const { tap, type } = mounted(TicketUpdate);
  const save = async (wait = 0) => {
    await tap(`${id}btn-save`);
    await settled(wait);
    return [phone.toasts.at(-1), phone.loading];
  };
  // The first query for the template fails and the second brings it, so the first save is refused
  // and the next one gets as far as checking the SN.
  replies(api.getQueryMode, new Error("cut"), { fields: [text, pictures] });
  phone.page.load?.({ dataList: JSON.stringify(ticket) });
  await settled();
  expect(await save()).toEqual(["模板尚未加载，请稍后重试", false]);
  await type(`${id}input-sn`, "");
  expect(await save()).toEqual(["SN不能为空", false]);
  // Neither refusal may reach the service.
  expect(api.getUpdate).not.toHaveBeenCalled();

  await type(`${id}input-sn`, "2");
  await type(`${id}input-module-0`, "roof");
  await tap(`${id}btn-deleteImage-1-0`);
  await settled();
  // A reply without success, a cut connection and a success follow each other. The edits have to
  // survive the first two, as nothing is typed again before the third save.
  replies(api.getUpdate, {}, new Error("cut"), { success: true });
  expect(await save()).toEqual(["保存失败，请重试", false]);
  expect(await save()).toEqual([t("errMsg.unanswered"), false]);
  expect(await save()).toEqual(["保存成功", false]);
  // The deleted picture leaves an empty list behind, so its entry is still sent, as "[]". The
  // template's uid isn't part of the update.
  const setupTicketEntries = entries("roof", "[]");
  expect(api.getUpdate).toHaveBeenLastCalledWith({ uid: "u", sn: "2", plateNumber: "A", setupTicketEntries });
  expect(phone.moves).toEqual(["reLaunch /pages/workorder/index"]);
});

test("a save that ends after its page was left is told on the next one, which stays", async () => {
  const { tap, unmount } = mounted(TicketUpdate);
  replies(api.getQueryMode, { fields: [] });
  phone.page.load?.({ dataList: JSON.stringify({ uid: "u", sn: "1", plateNumber: "A" }) });
  await settled();
  const answer = heldReply(api.getUpdate);
  // The second tap comes while the first save is still unanswered and must not send another, as
  // the count of 1 below shows.
  await tap("#src-views-workorderUpdate-btn-save");
  await tap("#src-views-workorderUpdate-btn-save");
  // The reply arrives when the list is already open. The toast must still appear, but a move now
  // would take the user away from the page they went to.
  unmount();
  mounted(WorkOrders);
  await settled(3000);
  await answer({ success: true });
  expect([phone.moves, phone.toasts, vi.mocked(api.getUpdate).mock.calls.length]).toEqual([[], ["保存成功"], 1]);
  expect(api.getSetupTicket).toHaveBeenCalledOnce(); // as the list is older than the change
});

const apply = "#src-views-apply-";

/** Opens the chooser and takes an order of its one company. */
async function choose(tap: (selector: string) => Promise<void>, order = 0) {
  // Each tap settles before the next, as the companies and orders to tap come from replies.
  for (const button of ["open", "company-item-0", `order-item-${order}`, "confirm"]) {
    await tap(`#pages-components-Popup-btn-${button}`);
    await settled();
  }
}
/**
 * Each order names its template after itself, "second" giving "of-second", so a filed request
 * shows whether order and template belong together.
 */
function offerOrders(...uids: string[]) {
  replies(api.getCompanyList, { setupCompanyList: [{ id: 1, name: "North" }] });
  const setupNoticeList = uids.map((uid) => ({ uid, name: uid, templateUid: `of-${uid}` }));
  replies(api.getNoticePersonally, { setupNoticeList });
}

test("a request takes the newest order's template, keeps the newest pictures, and is filed once", async () => {
  const { tap, type, find } = mounted(InstallationRequest);
  offerOrders("first", "second");
  // The first order's template is held until the second order has its own. Were the late, empty
  // one taken, the inputs used below would vanish.
  const ofFirst = heldReply(api.getTemplate);
  await choose(tap, 0);
  replies(api.getTemplate, { fields: [text, { ...pictures, numberUpper: 2 }] });
  await choose(tap, 1);
  await ofFirst({ fields: [] });

  // The template allows two pictures. The four taps leave a, then a again after the failure, then
  // a and b, and at last b and c: a third picture pushes out the oldest.
  replies(api.uploadSingleChunkFile, { fileName: "a" }, new Error("cut"), { fileName: "b" }, { fileName: "c" });
  for (let count = 0; count < 4; count++) {
    await tap(`${apply}btn-upload-1`);
    await settled();
  }
  // Submits before filling each field, so that each missing one is told in turn. The fields get
  // their own names as values, which makes them easy to find in the request.
  for (const field of ["sn", "deviceName", "module-0"]) {
    await tap(`${apply}btn-submit`);
    await type(`${apply}input-${field}`, field);
  }
  expect(phone.toasts).toEqual(["第1张图片上传失败", "请输入SN", "请输入车牌号", "Place不能为空"]);

  const answer = heldReply(api.addOrder);
  // Two taps during one open request may file it once only. The refusal then has to leave the form
  // filled, as the next submit sends the same values.
  await tap(`${apply}btn-submit`);
  await tap(`${apply}btn-submit`);
  await answer({ code: 10543 });
  expect([vi.mocked(api.addOrder).mock.calls.length, phone.toasts.at(-1)]).toEqual([1, "数据已经存在，不能重复提交"]);
  replies(api.addOrder, { success: true });
  await tap(`${apply}btn-submit`);
  await settled();
  expect(api.addOrder).toHaveBeenLastCalledWith({
    sn: "sn",
    plateNumber: "deviceName",
    setupNoticeUid: "second",
    templateUid: "of-second",
    setupTicketEntries: entries("module-0", '["b","c"]'),
  });
  expect(phone.moves).toEqual(["navigateTo /pages/workorder/index"]);
  // A filed request empties the form.
  expect(find(`${apply}input-sn`)).toHaveProperty("value", "");
});

test("a request waits for its template and its pictures, and is told how it ended also after its page has gone", async () => {
  const { tap, type, texts, unmount } = mounted(InstallationRequest);
  offerOrders("order");
  // Typed before an order is chosen, so the arriving template must not clear these two. The blank
  // after "A" is gone in the request checked at the end.
  await type(`${apply}input-sn`, "1");
  await type(`${apply}input-deviceName`, "A ");
  const template = heldReply(api.getTemplate);
  await choose(tap);
  const submit = async () => {
    await tap(`${apply}btn-submit`);
    await settled();
    return [phone.toasts.at(-1), vi.mocked(api.addOrder).mock.calls.length];
  };
  replies(api.getTemplate, {});
  // While the template is still held back, submitting is refused without calling addOrder.
  expect(await submit()).toEqual([t("workOrder.noTemplateYet"), 0]);
  await template({ fields: [{ ...pictures, numberLower: 2 }] });
  // The field has a lower limit of 2 and an upper limit of 0; the page shows 2 as the maximum too.
  expect(texts(".limits")).toEqual([t("workOrder.limits", { min: 2, max: 2 })]);

  replies(api.uploadSingleChunkFile, { fileName: "a" });
  await tap(`${apply}btn-upload-0`);
  await settled();
  // The second picture is still on its way when the request is submitted, and would be missing
  // from it.
  const picture = heldReply(api.uploadSingleChunkFile);
  await tap(`${apply}btn-upload-0`);
  await settled(3000);
  expect(await submit()).toEqual([t("driver.lang4"), 0]);
  await picture({ fileName: "b" });
  await choose(tap); // the same order changes nothing

  // What the error carries decides the message: isUnsent true means nothing was sent, a status is
  // an answer of the server, and with neither the order may have been filed, so the user is told
  // that no answer came.
  const failure = (how: object) => Object.assign(new Error("failed"), how);
  replies(api.addOrder, failure({ isUnsent: true }), failure({ status: 413 }), failure({ isUnsent: false }));
  expect(await submit()).toEqual([t("errMsg.err4"), 1]);
  expect(await submit()).toEqual([t("errMsg.code400"), 2]);
  expect(await submit()).toEqual([t("errMsg.unanswered"), 3]);
  const late = heldReply(api.addOrder);
  await submit();
  // After 15 seconds the page has given up, and the SN is changed for the next vehicle. The late
  // success is told, but neither moves on nor empties the new form.
  await settled(15_000);
  await type(`${apply}input-sn`, "2");
  await late({ success: true });
  expect([phone.toasts.at(-1), phone.moves]).toEqual([t("workOrder.added"), []]);

  const answer = heldReply(api.addOrder);
  await submit(); // of the next vehicle, whose form has stayed
  unmount();
  await answer({ success: true });
  expect([phone.toasts.at(-1), phone.moves]).toEqual([t("workOrder.added"), []]);
  // Both pictures are still there, so choosing the same order again has not reset the answers.
  expect(vi.mocked(api.addOrder).mock.lastCall).toMatchObject([
    { plateNumber: "A", setupTicketEntries: [{ value: '["a","b"]' }] },
  ]);
});

test("the answer to a scan leaves alone what was scanned or typed after it", async () => {
  const { type, find } = mounted(InstallationRequest);
  const sn = () => (find(`${apply}input-sn`) as HTMLInputElement).value;
  // Hands a code to the page, waits a second for the lookup to go out and returns the function
  // that answers it.
  const scanned = async (code: string) => {
    const answer = heldReply(api.searchSN);
    phone.page.h5Qrcode?.({ code });
    await settled(1000);
    return answer;
  };
  const first = await scanned("first");
  const second = await scanned("second");
  // Answered in reverse order: the older answer must neither bring back its SN nor show a second
  // toast.
  await second({ isOnline: true });
  await first({ isOnline: true });
  expect([sn(), phone.toasts.length]).toEqual(["second", 1]);

  const third = await scanned("third");
  await type(`${apply}input-sn`, "typed");
  await third({});
  expect(sn()).toBe("typed");
});

test("a scanned SN has 15 to 17 characters, and one that is handed back is looked up", async () => {
  const { tap, find } = mounted(InstallationRequest);
  const sn = () => (find(`${apply}input-sn`) as HTMLInputElement).value;
  const lengths: number[] = [];
  // 15 and 17 are the bounds that still pass, 14 and 18 the first ones outside. A wrong length
  // also clears the SN taken before it.
  for (const length of [15, 14, 17, 18]) {
    phone.scan.result = "7".repeat(length);
    await tap(".scan");
    await settled();
    lengths.push(sn().length);
  }
  expect([lengths, phone.toasts.splice(0)]).toEqual([
    [15, 0, 17, 0],
    ["SN码无效", "SN码无效"],
  ]);

  replies(api.searchSN, { isOnline: true }, { isOnline: true }, { code: 10545 }, {});
  const taken: string[] = [];
  // B is refused as a duplicate and the field keeps A. "C " stays as scanned although no device is
  // found, but is looked up without its blank.
  for (const code of ["A", "A", "B", "C "]) {
    phone.page.h5Qrcode?.({ code });
    await settled(1000);
    taken.push(sn());
  }
  expect(taken).toEqual(["A", "A", "A", "C "]);
  expect(phone.toasts).toEqual(["已识别到指定车辆", "SN信息重复", "查询不到设备"]);
  expect(api.searchSN).toHaveBeenLastCalledWith({ sn: "C", location: 1 });

  // A device put into the car store reaches the open form without a scan.
  useCarStore().setDeviceData({ deviceId: "d1", sn: "D" });
  await settled();
  expect(sn()).toBe("D");
});
