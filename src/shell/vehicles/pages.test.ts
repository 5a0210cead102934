// @vitest-environment happy-dom

import { createPinia, setActivePinia } from "pinia";
import { beforeEach, describe, expect, test, vi } from "vitest";
import { h, ref } from "vue";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { settled } from "../../../test/settled.ts";
import { DevicesAttributeResponseSchema } from "../../protocol/platform/gen/provisional_pb.ts";
import { codes, encodeData } from "../../protocol/platform/messages.ts";
import { getNowCarAllTree } from "../../protocol/platform/tree.ts";
import { useAppStore } from "../edition/appStore.ts";
import { useCarStore } from "../platform/carStore.ts";
import { getCarTree, getDeviceDetail, getInfo, getTreeInfo, getTreeNodeChildData } from "../platform/services.ts";
import { useUserStore } from "../platform/userStore.ts";
import { useWebsocketStore } from "../platform/websocketStore.ts";
import { plainKeys, session } from "../storage/storage.ts";
import { loadTexts, t } from "../texts.ts";
import CarCollect from "./CarCollect.vue";
import CarSearch from "./CarSearch.vue";
import CarTree from "./CarTree.vue";
import SearchInput from "./SearchInput.vue";
import SearchPage from "./SearchPage.vue";
import TreeChoice from "./TreeChoice.vue";

// Given no factory, so replies come from the defaults in `beforeEach` or from the tests
// themselves.
vi.mock("../platform/services.ts");

/**
 * Online unless `states` says otherwise. Id 13 gives the text "V13" and the device id "d13", which
 * the tests use to recognise it.
 */
const vehicle = (id: number, parentId: number, states = {}) =>
  ({ id, parentId, text: `V${id}`, deviceId: `d${id}`, groupType: 2, deviceState: 1, ...states }) as const;
const root = { id: 1, parentId: 0, text: "Company", groupType: 0 } as const;
/**
 * The counts agree with the nodes below: of the vehicles 13, 11 and 12 only 11 is offline, hence
 * "A [2/3]".
 */
const fleet = { id: 2, parentId: 1, text: "A", groupType: 1, onlineDevicesNum: 2, TotalDevicesNum: 3 } as const;
/**
 * Fleet 2 holds vehicle 13 and fleet 4, which holds 11 and 12; fleet 3 holds 1034 vehicles, enough
 * for three lots of rows. The order matters, since the tests tap rows by their position: in fleet
 * 2, row 0 is V13 and row 1 is "a1".
 */
const nodes = [
  fleet,
  { id: 3, parentId: 1, text: "Large", groupType: 1 } as const,
  vehicle(13, 2, { DeviceInAlarm: 1, DeviceLowPower: 1, DeviceAccState: 1 }),
  { id: 4, parentId: 2, text: "a1", groupType: 1 } as const,
  vehicle(11, 4, { deviceState: 0, DeviceInAlarm: 1 }),
  vehicle(12, 4, { DeviceLowPower: 1 }),
  ...Array.from({ length: 1034 }, (_, index) => vehicle(1000 + index, 3)),
];
/**
 * The direct children of a node, as the platform gives one level. They are cloned so that whatever
 * is done to a level can't reach the shared `nodes`.
 */
const level = (id?: number) => getNowCarAllTree(structuredClone(nodes.filter(({ parentId }) => parentId === id)));
/**
 * The vehicles at any depth below a node, or the vehicle itself if the id is one. `under(2)` takes
 * 13 directly and 11 and 12 by way of fleet 4, so it gives three.
 */
const under = (id?: number): { deviceId: string }[] =>
  nodes.flatMap((node) => (node.id === id && "deviceId" in node ? node : node.parentId === id ? under(node.id) : []));

/**
 * Typed as a promise of `never` so that it fits the return type of whichever service is mocked.
 */
const after = (ms: number, reply: unknown) => new Promise<never>((resolve) => setTimeout(resolve, ms, reply));
const storedIds = (key: string) => plainKeys.list<{ id: number }>(key).map(({ id }) => id);

async function show(...what: Parameters<typeof mounted>) {
  const view = mounted(...what);
  await settled();
  /** Elements are named by the end of their id. */
  const end = (name: string) => `[id$="-${name}"]`;
  return {
    ...view,
    // Gives undefined when no such element is shown, which tests use to check that something is
    // absent.
    text: (name: string) => view.texts(end(name))[0],
    isTicked: (row: number) => (view.find(end(`checkbox-${row}`)) as HTMLInputElement).checked,
    rows: () => view.texts(".node-row .body"),
    // Settles after each tap, because the next element may appear only once the tap before it has
    // been answered and drawn.
    async tap(...names: string[]) {
      for (const name of names) await view.tap(end(name)).then(() => settled());
    },
  };
}

let phone: ReturnType<typeof useFakePhone>;
beforeEach(async () => {
  await loadTexts("en");
  // Must come before the default replies below, as it would wipe them too.
  vi.resetAllMocks();
  phone = useFakePhone();
  setActivePinia(createPinia());
  useCarStore().SET_ROOT_TREE(root);
  // Answers for the first node asked about, so opening any node leads to its own children.
  vi.mocked(getCarTree).mockImplementation(async ({ treeNodeArray }) => level(treeNodeArray?.[0]?.id));
  vi.mocked(getTreeNodeChildData).mockImplementation(({ treeNode }) =>
    Promise.resolve({ deviceInfoArray: under(treeNode?.[0]?.id) } as never),
  );
});

describe("The tree", () => {
  test("leads level by level to a vehicle, which is marked or chosen", async () => {
    // A path left from earlier. With no vehicle chosen the page starts at the root and the stored
    // path becomes the root alone.
    plainKeys.set("allTreeNode", [{ id: 99 }]);
    const tree = await show(CarTree);
    expect([tree.rows(), storedIds("allTreeNode")]).toEqual([["A [2/3]", "Large [0/0]"], [1]]);
    await tree.tap("lastLevel");
    expect(phone.toasts).toEqual([t("car.currentLevel")]);

    await tree.tap("item-0", "item-1");
    expect(tree.rows()).toEqual(["V11 [offline]", "V12 [low power ignition off]"]);
    // V11 is added, V12 is added, V11 is removed and then added again, which puts it behind V12:
    // 12, 11. Marking a favourite doesn't leave the page.
    await tree.tap("star-0", "star-1", "star-0", "star-0");
    expect([storedIds("collectInfo"), tree.text("star-0"), phone.moves]).toEqual([[12, 11], "Favourite", []]);

    // The reset loads the current level again and stays there; it doesn't lead back to the root.
    await tree.tap("lastLevel", "btn-reset");
    expect([tree.text("companyName"), tree.rows()[0]]).toEqual(["A", "V13 [alarm ignition on]"]);
    await tree.tap("item-0");
    expect(useCarStore().deviceData).toMatchObject({ deviceId: "d13", deviceName: "V13", nodeId: 13, deviceState: 1 });
    // Fleet 4 is still in the stored path, although the user went back up from it before choosing
    // V13.
    expect([phone.moves, storedIds("allTreeNode")]).toEqual([["navigateBack 1"], [1, 2, 4, 13]]);
  });

  test("starts at the chosen vehicle; a parent that isn't known leads to the root", async () => {
    plainKeys.set("allTreeNode", [{ id: 99 }]);
    useCarStore().setDeviceData({ deviceId: "d13" });
    // The platform gives the vehicle first and then its fleet, and the page opens at that fleet.
    // Here the ids are added to the stored path, so 99 stays.
    vi.mocked(getTreeInfo).mockResolvedValue({ treeNodeArray: [vehicle(13, 2), fleet] } as never);
    const tree = await show(CarTree);
    expect([tree.text("companyName"), storedIds("allTreeNode")]).toEqual(["A", [99, 13, 2]]);
    // A's parent has the id 1, which isn't among the stored 99, 13 and 2.
    await tree.tap("lastLevel");
    expect(tree.text("companyName")).toBe("Company");
  });

  test("is empty without a root, which each refresh asks for", async () => {
    useCarStore().SET_ROOT_TREE({});
    vi.mocked(getCarTree).mockResolvedValueOnce(false);
    const tree = await show(CarTree);
    expect([tree.text("noData"), phone.loading]).toEqual([t("query.noData"), false]);
    // A fault is told through the callback, apart from the false reply, and its text replaces the
    // general "no data".
    vi.mocked(getCarTree).mockImplementationOnce(async (_, tellFault) => {
      tellFault?.(1008);
      return false;
    });
    await tree.tap("btn-reset");
    expect(tree.text("noData")).toBe(t("errMsg.code1008"));
    // Answers the request for the root alone; the one for the root's children then gets the
    // default reply, which has two fleets.
    vi.mocked(getCarTree).mockResolvedValueOnce(getNowCarAllTree([{ ...root }]));
    await tree.tap("btn-reset");
    expect(tree.rows()).toHaveLength(2);
  });

  test("shows 500 rows at a time, each lot behind two seconds of the mask", async () => {
    const tree = await show(CarTree);
    await tree.tap("item-1");
    // A first 40 rows are drawn at once and the rest of the lot follows while the mask is up.
    expect(tree.rows()).toHaveLength(40);
    for (const count of [500, 1000, 1034]) {
      if (count > 500) await tree.tap("loadMore");
      await settled(1999);
      expect(phone.loading).toBe(true);
      await settled(1);
      expect(phone.loading).toBe(false);
      // A later lot is given one more second before its rows are counted; the first has all 500
      // when the mask closes.
      await settled(count > 500 ? 1000 : 0);
      expect(tree.rows()).toHaveLength(count);
    }
    expect(tree.text("loadMore")).toBeUndefined();
  });

  test("gives a silent platform 15 s, and drops its late reply for an earlier level", async () => {
    const tree = await show(CarTree);
    // Comes 5 s after the page has given up at 15 s, when the user is already back at the root. If
    // it counted, the root's rows would turn into V13 and "a1".
    vi.mocked(getCarTree).mockReturnValueOnce(after(20_000, level(2)));
    await tree.tap("item-0");
    await settled(15_000);
    expect([phone.loading, phone.toasts, tree.rows()]).toEqual([false, [t("errMsg.noData")], []]);
    await tree.tap("rootLevel");
    await settled(5000);
    expect(tree.rows()).toEqual(["A [2/3]", "Large [0/0]"]);
  });
});

describe("Favourites", () => {
  // The same reply goes to every favourite but names only d12, so V11 finds nothing of its own in
  // it and stays offline.
  const detail = { deviceNodeList: [{ current: { nodeName: "d12" }, deviceState: 1, deviceIsLocated: 1 }] } as never;
  beforeEach(() => {
    plainKeys.set("collectInfo", level(4));
    vi.mocked(getDeviceDetail).mockResolvedValue(detail);
  });

  test("are refreshed, removed and chosen", async () => {
    const tab = await show(CarCollect);
    expect(plainKeys.list("collectInfo")).toMatchObject([{ deviceState: 0 }, { isOnline: "caronline" }]);
    await tab.tap("item-0");
    // The user declines, so V12 must survive; only the next removal is confirmed.
    phone.modalAnswer = false;
    await tab.tap("delete-1");
    phone.modalAnswer = true;
    // V11, tapped before, is the one removed. When `confirm` comes it is no longer in the list,
    // and a single toast is the result.
    await tab.tap("delete-0", "confirm");
    expect([storedIds("collectInfo"), phone.toasts]).toEqual([[12], [t("carCollect.selectCar")]]);
    // Row 0 is now V12. It was stored with low power, and the refresh has set that to 0, since the
    // reply doesn't mention it.
    await tab.tap("item-0", "confirm");
    expect(useCarStore().deviceData).toMatchObject({ deviceId: "d12", nodeId: 12, DeviceLowPower: 0 });
  });

  test.each([
    ["is gone", async () => ({ errCode: 10545 })],
    ["isn't told", () => new Promise(() => {})],
  ])("are refreshed but for the one that %s", async (_, reply) => {
    // Meets the first favourite's request only; the second still gets the good reply and must be
    // refreshed regardless.
    vi.mocked(getDeviceDetail).mockImplementationOnce(reply as typeof getDeviceDetail);
    await show(CarCollect);
    // The silent request ends by time alone, so the mask may stay until the 15 s are over.
    await settled(15_000);
    expect(plainKeys.list("collectInfo")).toEqual([level(4)[0], expect.objectContaining({ isOnline: "caronline" })]);
    expect(phone.loading).toBe(false);
  });
});

describe("The search", () => {
  const found = ["d1", "d2"].map((nodeName, nodeId) => ({ current: { nodeName, nodeId }, deviceName: nodeName }));
  beforeEach(() => {
    vi.mocked(getDeviceDetail).mockResolvedValue({ deviceNodeList: found } as never);
  });
  async function search(tab: Awaited<ReturnType<typeof show>>, text: string) {
    await tab.type("input", text);
    tab.find("form").dispatchEvent(new Event("submit"));
    await settled();
  }

  test("keeps twenty texts, each in its place", async () => {
    const earlier = Array.from({ length: 20 }, (_, index) => `B ${index}`);
    session.set("searchList", earlier);
    const tab = await show(CarSearch);
    // " new " is trimmed and put in front, which pushes out "B 19"; "B 3" is known and keeps its
    // place; a blank text starts no search. The list is then "new", "B 0", "B 1" and so on, so
    // `history-2` is "B 1".
    for (const text of [" new ", "B 3", " "]) await search(tab, text);
    await tab.tap("history-2");
    expect(vi.mocked(getDeviceDetail).mock.calls.map(([{ identifier }]) => identifier)).toEqual(["new", "B 3", "B 1"]);
    expect(session.list("searchList")).toEqual(["new", ...earlier.slice(0, 19)]);
    await tab.tap("deleteHistory");
    expect([session.list("searchList"), tab.text("history-0")]).toEqual([[], undefined]);
  });

  test("says that nothing was found, and nothing before", async () => {
    const tab = await show(CarSearch);
    expect(tab.text("noData")).toBeUndefined();
    for (const [reply, reason] of [
      [async () => ({ deviceNodeList: [] }), t("car.noSearchDevice")],
      [() => new Promise(() => {}), t("errMsg.timeout")],
    ] as const) {
      vi.mocked(getDeviceDetail).mockImplementationOnce(reply as typeof getDeviceDetail);
      await search(tab, "unknown");
      // Long enough for the lookup's watchdog, which gives the second case its reason; in the
      // first the reply is there at once.
      await settled(15_000);
      expect([tab.text("noData"), phone.toasts.at(-1)]).toEqual([reason, reason]);
    }
  });

  test("hands out what it finds in lots", async () => {
    const deviceNodeList = Array.from({ length: 100 }, (_, nodeId) => ({
      current: { nodeName: `d${nodeId}`, nodeId },
    }));
    vi.mocked(getDeviceDetail).mockResolvedValue({ deviceNodeList } as never);
    const tab = await show(CarSearch);
    // The second search has just as many hits, yet its rows must start again at 40 and not keep
    // the 100 of the first.
    for (const text of ["d", "D"]) {
      await search(tab, text);
      expect(tab.texts("[id*=list-device-]")).toHaveLength(40);
      await settled(100);
      expect(tab.texts("[id*=list-device-]")).toHaveLength(100);
    }
  });

  test("tells nothing to a user who has left", async () => {
    let answer = (_: object) => {};
    vi.mocked(getDeviceDetail).mockReturnValueOnce(new Promise((resolve) => (answer = resolve as typeof answer)));
    const tab = await show(CarSearch);
    await search(tab, "unknown");
    // The user leaves while the request is open. The mask has to go with the page, and the reply
    // that follows must find nobody to tell.
    tab.unmount();
    answer({ deviceNodeList: [] });
    await settled();
    expect([phone.toasts, phone.loading]).toEqual([[], false]);
  });

  test("shows the attributes of the vehicle that was asked for, at every opening", async () => {
    useWebsocketStore().init({ url: "ws://fleet/ws", user: {} });
    const [socket] = phone.sockets;
    socket?.emit("open");
    async function reply(deviceId: string) {
      // The number is 2 to the power of 32 plus 7, and 7 is shown: what lies above 32 bits is
      // dropped. Of the three version parts, "A" and "B" become tags and the middle one doesn't;
      // the two module flags give "GPS" and "No BeiDou".
      const device = { deviceId, devIdNum: String(2 ** 32 + 7), adasVersion: "A/HDDERR:0/B", gnssModule: [1, 0] };
      const deviceLists = [{ ...device, deviceType: Array(9).fill(1) }];
      socket?.emit("message", encodeData(codes.attributesReply, { deviceLists }, DevicesAttributeResponseSchema));
      await settled();
    }
    const tab = await show(CarSearch);
    await search(tab, "d");
    // Asks for d1, closes, then asks for d2, so that the reply for d1 arrives at a window that now
    // belongs to d2.
    await tab.tap("deviceAttr-0", "empty-close", "deviceAttr-1");
    await reply("d1");
    expect(tab.text("empty-text")).toBeUndefined(); // as long as an answer may come
    await settled(10_000);
    expect(tab.text("empty-text")).toBe(t("query.noData1"));
    // The window has already given up after 10 s, but a late reply for the right vehicle still
    // fills it.
    await reply("d2");
    expect([tab.text("id-value"), tab.text("deviceId-value")]).toEqual(["7", "d2"]);
    expect(tab.texts(".van-tag").slice(6)).toEqual(["For trailers", "A", "B", "GPS", "No BeiDou"]);
    await tab.tap("btn-close", "deviceAttr-1");
    // Three openings account for three of the four messages, so opening d2 again asks again
    // instead of showing the earlier reply. Looking at attributes chooses nothing.
    expect([socket?.sent.length, phone.moves]).toEqual([4, []]);
  });
});

test("A chosen vehicle without a plate is shown by its device id", async () => {
  useAppStore().window.appType = 2;
  useCarStore().setDeviceData({ deviceId: "d13", deviceName: "" });
  expect((await show(SearchInput)).text("car-name")).toBe("d13");
});

test("A wake-up refreshes the chosen vehicle, also while an earlier refresh waits", async () => {
  useAppStore().window.appType = 2;
  useCarStore().setDeviceData({ deviceId: "d13", deviceName: "V13" });
  // Keeps the button's refresh waiting for a minute, so the wake-up surely falls into it.
  vi.mocked(getDeviceDetail).mockReturnValue(after(60_000, {}));
  const updateDeviceStatus = ref(0);
  // The counter is read inside the render function, so raising it hands the component a new prop,
  // as a page does on waking up.
  const bar = await show({ render: () => h(SearchInput, { updateDeviceStatus: updateDeviceStatus.value }) });
  await bar.tap("btn-refresh");
  updateDeviceStatus.value++;
  await settled();
  expect(getDeviceDetail).toHaveBeenCalledTimes(2);
});

test.each([
  ["07,08", ["Search", "Favourites"], "carSearch"],
  ["", ["Fleet", "Search", "Favourites"], "carTree"],
  ["00", [], undefined],
])("With the permits %j the search page offers %j", async (permitInfo, labels, content) => {
  useUserStore().permitInfo = permitInfo;
  const page = await show(SearchPage);
  expect(page.texts("[role=tab]")).toEqual(labels);
  // The open tab is the first one offered, so without the tree it is the search. With no tab there
  // is no child element, and the chain gives undefined.
  expect(page.find("[id$=container-content]").firstElementChild?.id.split("-").at(-1)).toBe(content);
});

describe("The selection page", () => {
  test("counts the vehicles under the ticked nodes, and goes on where it was left", async () => {
    const page = await show(TreeChoice, { ofVehicles: true });
    const state = () => [page.text("countValue"), page.isTicked(0), page.isTicked(1)];
    // Ticking A counts its three vehicles. Opening it then shows V13 and "a1" ticked as well,
    // though neither was tapped.
    await page.tap("checkbox-0", "treeItem-0");
    expect(state()).toEqual(["3", true, true]);
    // Unticking "a1" takes its two vehicles from the three and leaves V13. One level up, A is no
    // longer ticked, since not all below it is chosen.
    await page.tap("checkbox-1", "lastLevel");
    expect([state(), useAppStore().treeDeleteList]).toEqual([
      ["1", false, false],
      ["d11", "d12"],
    ]);
    await page.tap("treeItem-0", "checkbox-1", "rootLevel");
    expect(state()).toEqual(["3", true, false]);
    // The page is mounted a second time with the same stores, so the count comes from what the
    // first one left there.
    expect((await show(TreeChoice, { ofVehicles: true })).text("countValue")).toBe("3");
  });

  test("one ticked child doesn't tick a fleet that was unticked before", async () => {
    const page = await show(TreeChoice, { ofVehicles: true });
    // A is ticked and unticked, then opened, and V13 alone is ticked in it: one vehicle of three,
    // which isn't enough for A.
    await page.tap("checkbox-0", "checkbox-0", "treeItem-0", "checkbox-0", "btn-rootLevel");
    expect([page.text("countValue"), page.isTicked(0)]).toEqual(["1", false]);
    await page.tap("treeItem-0");
    expect([page.isTicked(0), page.isTicked(1)]).toEqual([true, false]);
  });

  test("restores a box whose request fails; every other reply counts, in any order", async () => {
    const page = await show(TreeChoice, { ofVehicles: true });
    vi.mocked(getTreeNodeChildData).mockReturnValueOnce(after(100, { errCode: 996 }));
    await page.tap("checkbox-0", "btn-confirm"); // which waits for the vehicles
    // The box shows the tick before the platform has answered, and confirming doesn't leave the
    // page while the reply is open.
    expect([page.isTicked(0), phone.moves]).toEqual([true, []]);
    await settled(100);
    expect([page.isTicked(0), page.text("countValue"), phone.toasts]).toEqual([false, "0", [t("errMsg.timeout")]]);

    // The replies arrive in reverse: A's after 200 ms, that of "Large" after 100 ms, when its box
    // has already been unticked. Were its 1034 vehicles still added, the count would be 1037
    // instead of 3.
    vi.mocked(getTreeNodeChildData).mockReturnValueOnce(after(200, { deviceInfoArray: under(2) }));
    vi.mocked(getTreeNodeChildData).mockReturnValueOnce(after(100, { deviceInfoArray: under(3) }));
    await page.tap("checkbox-0", "checkbox-1", "checkbox-1");
    await settled(200);
    expect([page.isTicked(0), page.isTicked(1), page.text("countValue")]).toEqual([true, false, "3"]);

    vi.mocked(getTreeNodeChildData).mockReturnValueOnce(after(60_000, {})); // as good as lost
    await page.tap("checkbox-1");
    // Confirming waits 15 s at most for a reply, so one that takes a minute doesn't hold the user
    // on the page.
    await settled(15_000);
    await page.tap("btn-confirm");
    expect(phone.moves).toEqual(["navigateBack 1"]);
  });

  test("lists only companies and fleets, and stores the company that the platform names", async () => {
    const page = await show(TreeChoice, { ofVehicles: false });
    // The first tap opens A, where V13 is left out. The second is on "a1", which has only vehicles
    // below it, so the page stays at A and says so.
    await page.tap("treeItem-0", "treeItem-0");
    expect([page.rows(), page.text("companyName"), phone.toasts]).toEqual([["a1 [0/0]"], "A", [t("driver.msg1")]]);

    // A failed request has no status code; the user is told and stays on the page to try again.
    vi.mocked(getInfo).mockResolvedValueOnce({ errMsg: "request:fail" });
    await page.tap("selectCompany-0");
    expect([phone.toasts.at(-1), phone.moves]).toEqual([t("errMsg.code997"), []]);
    // Both the HTTP status and the code inside the data report success. The stored company is the
    // one in the reply, so "Five" is shown although "a1" was tapped.
    vi.mocked(getInfo).mockResolvedValueOnce({ statusCode: 200, data: { code: 200, data: { id: 5, name: "Five" } } });
    await page.tap("selectCompany-0");
    expect(getInfo).toHaveBeenLastCalledWith({ name: "a1" });
    expect([page.text("countValue"), phone.moves]).toEqual(["Five", ["navigateBack 1"]]);
  });
});
