// @vitest-environment happy-dom
import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, test, vi } from "vitest";
import { nextTick } from "vue";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { heldReply } from "../../../test/settled.ts";
import { useAppStore } from "../edition/appStore.ts";
import { getOneArr } from "../edition/permits.ts";
import { menus } from "../menu/menus.ts";
import { permitListOf } from "../platform/grants.ts";
import { setUserInfo } from "../platform/services.ts";
import { useUserStore } from "../platform/userStore.ts";
import { loadTexts, t } from "../texts.ts";
import PermissionEditor from "./PermissionEditor.vue";

// The default reply carries no code 200, so a save counts as failed unless a test says otherwise.
vi.mock("../platform/services.ts", () => ({ setUserInfo: vi.fn(async () => ({})) }));

const setting = "#src-pagesE-components-customSetting-";

let phone: ReturnType<typeof useFakePhone>;
beforeEach(async () => {
  phone = useFakePhone();
  vi.clearAllMocks();
  await loadTexts("en");
  setActivePinia(createPinia());
});

/**
 * Puts the stores into the state after a login: the ids fill both the permit text and the lists of
 * rows, all through the same app type. hasPermits is false for app type 1 alone, which keeps
 * setPermitStyle from saving there.
 */
function login(appType: number, functionIds: string[], record = {}) {
  const user = useUserStore();
  useAppStore().SET_APP_TYPE(appType);
  user.SET_PERMIT_INFO(functionIds.join(","));
  user.SET_PERMIT_LIST(permitListOf(functionIds, "funcId", appType));
  user.SET_PERMIT_ALL_INFO(record);
  user.hasPermits = appType !== 1;
  return user;
}
/**
 * Collects the ids of the unchecked rows, nested ones included, in the order common, home,
 * operations.
 */
const switchedOff = () => {
  const { commonFuncs = [], homeFuncs = [], matanceFuncs = [] } = useUserStore().permitList;
  const rows = getOneArr([...commonFuncs, ...homeFuncs, ...matanceFuncs]);
  return rows.filter((row) => !row.checked).map((row) => row.funcId);
};

test("A switched-off function leaves the permits and is saved with the user's record", async () => {
  // The ids 23, 340 and 341 share the permit 30012, which is why they change together below.
  const user = login(3, ["00", "02", "03", "23", "36", "340", "341", "311_9"], { id: 7, style: { web: 1 } });
  const { tap, texts } = mounted(PermissionEditor);
  expect(texts("h2")).toEqual([t("permission.title2"), t("permission.title6"), t("permission.title3")]);

  await tap(`${setting}btn-checkboxSwitch-2-0-1`);
  expect([user.permitInfo, switchedOff()]).toEqual(["00,02,23,36,340,341,311_9", ["03"]]);
  // The rows of one permit are switched together; the text loses only the one that was tapped.
  await tap(`${setting}btn-childSwitch-3-0-0-0`);
  expect([user.permitInfo, switchedOff()]).toEqual(["00,02,36,340,341,311_9", ["03", "23", "340", "341"]]);
  // Switching on appends the id to the permit text, so "03" returns at the end and not in its old
  // place.
  await tap(`${setting}btn-checkboxSwitch-2-0-1`);
  expect([user.permitInfo, switchedOff()]).toEqual(["00,02,36,340,341,311_9,03", ["23", "340", "341"]]);

  const [saved] = vi.mocked(setUserInfo).mock.lastCall ?? [];
  // The platform replaces the whole record, so the id and the web style must be sent along
  // unchanged.
  expect(saved).toMatchObject({ id: 7, style: { web: 1 } });
  // One entry for each row that has a permit, not one for each permit: 30012 stands here three
  // times, with the same state each time.
  expect(saved?.style?.app?.checkedPermit).toEqual([
    { permitId: 30002, checked: true },
    { permitId: 30005, checked: true },
    { permitId: 30006, checked: true },
    { permitId: 30012, checked: false },
    { permitId: 30013, checked: true },
    { permitId: 30012, checked: false },
    { permitId: 30012, checked: false },
    { permitId: 30084, checked: true },
  ]);
});

test("What is switched during a save follows it in one, and a last save that fails is told", async () => {
  login(3, ["02", "03", "04"]);
  const { tap } = mounted(PermissionEditor);
  const answer = heldReply(setUserInfo);
  // The first tap starts a save with two functions left on. The other two taps come while it is
  // held, and each replaces the record that is to follow.
  for (const row of [0, 1, 2]) await tap(`${setting}btn-checkboxSwitch-1-0-${row}`);
  expect([vi.mocked(setUserInfo).mock.calls.length, phone.toasts]).toEqual([1, []]);
  await answer({});
  const saved = vi.mocked(setUserInfo).mock.calls.map(([{ style }]) => style?.app?.checkedPermit);
  // Three taps make two saves, with two functions on and then none; the state with one left on is
  // never sent. The first failure stays silent because a newer record was waiting, so only the
  // last is told.
  expect(saved.map((permits) => permits?.filter(({ checked }) => checked).length)).toEqual([2, 0]);
  expect(phone.toasts).toEqual([t("workOrder.notSaved")]);
});

// Only a style without an app part depends on the language, and "en" gives Google there. No style
// at all, or an app part without a map, falls back to Amap.
test.each([
  [{}, "Amap"],
  [{ style: {} }, "Google"],
  [{ style: { app: {} } }, "Amap"],
  [{ style: { app: { defaultMap: "osm" } } }, "OSM"],
])("With the user's record %j the map is %s, and another one is saved", async (record, title) => {
  login(3, ["02"], { id: 7, ...record });
  const { tap, texts } = mounted(PermissionEditor);
  expect(texts(`${setting}view-picker-0-0`)).toEqual([title]);
  await tap(`${setting}view-picker-0-0`);
  await tap("#components-WheelPicker-item-2");
  await tap("#components-WheelPicker-btn-confirm");
  await nextTick();
  await nextTick();
  expect(texts(`${setting}view-picker-0-0`)).toEqual(["Yandex"]);
  // The record keeps its id and gains only the chosen map; the map shown by default is never
  // written into it.
  expect(setUserInfo).toHaveBeenCalledExactlyOnceWith({ id: 7, style: { app: { defaultMap: "yandex" } } });
});

// Each row holds the end of the test's title, the ids named in the permit request, and the map
// shown after the choice and, if a record can come, after its arrival.
test.each([
  ["hasn't come yet isn't kept, and doesn't hide the stored one", { userId: 1, companyId: 1 }, ["Amap", "OSM"]],
  ["never comes holds for this login", {}, ["Yandex"]],
])("A map that can't be saved as the user's record %s", async (_, named, shown) => {
  const user = login(3, ["02"]);
  // Without permits setMap must not save. With a user and company named the record may still come,
  // so the choice is dropped and Amap stays; without them Yandex is kept for this login.
  user.hasPermits = false;
  user.SET_PERMIT_REQ({ sessionId: "s", ...named });
  const { tap, texts } = mounted(PermissionEditor);
  for (const control of [
    `${setting}view-picker-0-0`,
    "#components-WheelPicker-item-2",
    "#components-WheelPicker-btn-confirm",
  ])
    await tap(control);
  expect([phone.toasts, vi.mocked(setUserInfo).mock.calls]).toEqual([[t("workOrder.notSaved")], []]);
  expect(texts(`${setting}view-picker-0-0`)).toEqual([shown[0]]);
  // The second row ends here, since no record can arrive for it.
  if (!user.mayHaveRecord) return;
  user.SET_PERMIT_ALL_INFO({ style: { app: { defaultMap: "osm" } } });
  await nextTick();
  expect(texts(`${setting}view-picker-0-0`)).toEqual([shown[1]]);
});

test("Over the recorder's Wi-Fi there is no map, nothing is saved, and all may be off", async () => {
  const user = login(1, ["02"]);
  const { tap, texts } = mounted(PermissionEditor);
  expect(texts("h2")).toEqual([t("permission.title6")]);
  // The first number of a control shifts with the groups shown: the row of "02" is in group 1 in
  // the save test above, but in group 0 here, where the map is missing.
  await tap(`${setting}btn-checkboxSwitch-0-0-0`);
  const state = { appType: 1, functionList: ["02"], permissionSwitch: true, languageCode: "en" };
  // With its last function gone the permit text becomes OFF instead of an empty text, and the home
  // menu must stay empty although the recorder still lists "02".
  expect(menus({ ...state, permitInfo: user.permitInfo }).home).toEqual([]);
  expect(setUserInfo).not.toHaveBeenCalled();
});
