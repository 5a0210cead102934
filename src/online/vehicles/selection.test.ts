// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openOnlinePage } from "../../../test/onlinePage.ts";
import { GetDeviceNodeInfoReqSchema } from "../../protocol/platform/gen/provisional_pb.ts";
import { codes, decodeMessage } from "../../protocol/platform/messages.ts";
import type { SamplePlatform } from "../../sample/platform/platform.ts";
import { carSelectIcons } from "../../ui/tree/pictures.ts";
import { useOnlineCarStore } from "../host/carStore.ts";

const SEARCH = "v1/api/client/tree/device/getNodeInfo";

/** From another page, as a user comes. */
async function openSelection(options: Parameters<typeof openOnlinePage>[1] = {}, tab?: string) {
  const page = await openOnlinePage("", options);
  await page.router.push("/carSelect?routeUrl=/");
  await page.pass();
  if (tab) await page.tap(`-btn-${tab}`);
  // The shell receives lists as JSON text under `arr`. This gives them parsed, one for each
  // message with that code, in the order of posting.
  const lists = (code: number) =>
    page.posted.filter((message) => message.code === code).map(({ body }) => JSON.parse(Object(body).arr));
  async function search(text: string) {
    await page.type("-btn-search-input", text);
    await page.tap("-carSearch-btn-search");
  }
  return { ...page, lists, search, title: () => page.text("-lang-companyName") };
}

// A user without functions of his own gets all that the edition has, and a user's list narrows the
// tabs down. An edition that names none of the tabs' functions shows no tab, whereas an empty one
// shows all three and opens the favourites.
test.each([
  ["00,01,06,07,08", "", ["carSelect", "carSearch", "carCollect"], "carTree"],
  ["00,01,06,07,08", "07,08", ["carSearch", "carCollect"], "carSearch"],
  ["00,6", "", [], undefined],
  ["", "", ["carSelect", "carSearch", "carCollect"], "carCollect"],
])("the edition's functions %j and the user's %j give the tabs %j", async (commonOpen, permitData, tabs, active) => {
  const page = await openSelection({ init: { commonOpen, permitData } });
  expect(["carSelect", "carSearch", "carCollect"].filter((tab) => page.has(`-btn-${tab}`))).toEqual(tabs);
  expect(["carTree", "carSearch", "carCollect"].find((tab) => page.has(`-${tab}-content`))).toBe(active);
});

test("the tree opens beside the chosen vehicle, with whole names, states and ignition", async () => {
  const page = await openSelection();
  expect(page.title()).toBe("Almaty city buses");
  const rows = [0, 2, 3].map((row) => page.text(`-btn-car-node-${row}`));
  // The third vehicle reports no ignition state, so its name stands alone.
  expect(rows).toEqual(["100 ADK 02 [ACC on]", "174 CAD 02 [ACC off]", "211 DFB 02"]);
  const { caronline, caroffline, alarm, not_loc, digongh } = carSelectIcons;
  // These rows of the sample fleet show five different states, one for each picture.
  const pictures = [0, 3, 4, 7, 8].map((row) => page.find(`-lang-online-status-${row}`).getAttribute("src"));
  expect(pictures).toEqual([caronline, caroffline, alarm, not_loc, digongh]);
});

test("the tree waits for a login, though not for ever", async () => {
  const prepare = (platform: SamplePlatform) => {
    // The login stays unanswered. Until 15 s have passed the tree must not claim to be empty, as
    // it can't know yet.
    platform.onRequest = (name) => name !== String(codes.logIn);
  };
  const page = await openSelection({ prepare });
  expect(page.has("-carTree-lang-empty")).toBe(false);
  await page.pass(15_000);
  expect(page.has("-carTree-lang-empty")).toBe(true);
});

test("levels are walked down and up, and the shell hears of each node once", async () => {
  // Without a chosen vehicle the tree opens at the root instead of beside one.
  const page = await openSelection({ init: { deviceData: {} } });
  expect(page.text("-btn-car-node-0")).toMatch(/^Caspian Fuel Transport \[\d+\/36\]$/);
  await page.tap("-btn-car-node-0");
  await page.tap("-btn-car-node-1");
  expect(page.title()).toBe("Atyrau tankers");
  await page.tap("-btn-last-level");
  expect(page.title()).toBe("Caspian Fuel Transport");
  await page.tap("-btn-root-level");
  await page.tap("-btn-last-level");
  expect([page.title(), page.toast()]).toEqual(["Steppe Logistics", "This is the top company already"]);
  // Five moves make three messages: the list grows by one when a node is opened for the first
  // time, and going back to a known one posts nothing.
  expect(page.lists(70008).map((nodes) => nodes.length)).toEqual([1, 2, 3]);
});

test("a level that stays out ends its mask, and Refresh brings it", async () => {
  const page = await openSelection();
  page.platform.onRequest = (name) => name !== "GetUserGroupsInfo";
  await page.tap("-btn-root-level");
  expect(page.toast()).toBe("Loading...");
  // The mask gives up after about 15 s, but the request is still being waited for. The empty list
  // is shown once 60 s have gone by.
  await page.pass(15_500);
  expect(page.toast()).toBeUndefined();
  await page.pass(45_000);
  expect(page.has("-carTree-lang-empty")).toBe(true);

  page.platform.onRequest = () => true;
  await page.tap("-btn-reset");
  expect(page.text("-btn-car-node-1")).toContain("Almaty city buses");
  // The icon is still turning though the rows have come, and stops within the next second.
  expect(page.find("-btn-reset-icon").className).toContain("turning");
  await page.pass(1000);
  expect(page.find("-btn-reset-icon").className).not.toContain("turning");
});

// Each way has to end at the same vehicle. The favourites get two entries, of which the one
// starred first is item 0.
test.each([
  ["the tree", "", ["-btn-car-node-1"]],
  ["a search", "137 BMF", ["-btn-device-item-0"]],
  ["the favourites", "", ["-collect-1", "-collect-2", "-btn-carCollect", "-btn-item-0", "-btn-confirm"]],
])("a vehicle from %s becomes the chosen one, here and in the shell", async (_, text, taps) => {
  // An empty text also means no tab to tap, which leaves the tree open.
  const page = await openSelection({}, text && "carSearch");
  if (text) await page.search(text);
  for (const id of taps) {
    // As a finger does; rows that can be swiped hear of it.
    page.find(id).dispatchEvent(new TouchEvent("touchstart", { bubbles: true, touches: [{} as Touch] }));
    await page.tap(id);
  }
  const chosen = { deviceId: "013930500131", deviceName: "137 BMF 02", nodeId: 7_000_001, devMaxChn: 4 };
  expect(useOnlineCarStore().$state).toMatchObject({ deviceId: chosen.deviceId, deviceData: chosen });
  expect(page.posted.at(-1)).toMatchObject({ code: 70004, body: chosen });
  // The route given as `routeUrl` is where the choice leads back to.
  expect(page.router.currentRoute.value.path).toBe("/");
});

test("favourites are set, cleared and deleted; a deleted one can't be chosen", async () => {
  const page = await openSelection();
  // Row 0 is starred, then row 3, then row 0 is cleared again, which leaves the vehicle of row 3.
  for (const row of [0, 3, 0]) await page.tap(`-btn-collect-${row}`);
  expect(page.lists(70006).at(-1)).toMatchObject([{ text: "211 DFB 02", starShow: true, isOnline: "caroffline" }]);

  await page.tap("-btn-carCollect");
  await page.tap("-btn-radio-0");
  for (const button of ["cancel", "confirm"]) {
    await page.tap("-btn-delete-0");
    await page.tap(document.querySelector(`.van-dialog__${button}`) as HTMLElement);
  }
  // The shell gets the whole list after each change: 1, 2 and 1 from the stars, and 0 from the
  // confirmed deletion. The cancelled dialog posts nothing.
  expect(page.lists(70006).map((list) => list.length)).toEqual([1, 2, 1, 0]);
  // The deleted vehicle had been ticked, and its tick must go with it, or it could still be
  // chosen.
  await page.tap("-btn-confirm");
  expect([page.has("-carCollect-lang-empty"), page.toast()]).toEqual([true, "Please tick a vehicle"]);
});

test("searches enter the history once, and serial numbers are asked for by their kind", async () => {
  const page = await openSelection({ init: { searchList: ["old"] } }, "carSearch");
  const requests: unknown[] = [];
  page.platform.onRequest = (name, body) => {
    if (name !== SEARCH) return;
    const { identifier, identifierType } = decodeMessage(GetDeviceNodeInfoReqSchema, body);
    requests.push([identifier, identifierType]);
  };
  // Blanks alone give a hint, and neither a request nor a history entry.
  await page.search("  ");
  expect([page.toast(), page.has("-empty-lang-noData")]).toEqual(["Enter plate, SN or ID", false]);
  // Trimmed, this equals the entry that the history already has, so no new list is posted for it.
  await page.search(" old ");
  expect([page.toast(), page.text("-empty-lang-noData")]).toEqual(["Device not found", "Device not found"]);
  await page.search("CM02405091000000");
  await page.search("X5PRO249100791901A7C");
  expect(page.text("-btn-device-item-0")).toContain("137 BMF 02");
  // The newest search stands first, so item 2 is "old". Searching it again adds a request but no
  // entry.
  await page.tap("-btn-history-item-2");
  await page.tap("-btn-delete-history");
  // biome-ignore format: one row
  expect(requests).toEqual([["old", 0], ["CM02405091000000", 3], ["91007919", 0], ["old", 0]]);
  // The two new serial numbers make the list 2 and then 3 long, and deleting the history empties
  // it.
  expect(page.lists(70007).map((texts) => texts.length)).toEqual([2, 3, 0]);
});

test("a late search doesn't replace a newer one, and a silent one is told after 15 s", async () => {
  const page = await openSelection({}, "carSearch");
  // The first answer comes after 5 s, when the second search has long been answered. Its timer is
  // no longer the current one by then, so `query` drops the result.
  page.platform.onRequest = () => new Promise((resolve) => setTimeout(resolve, 5000));
  await page.search("100 ADK");
  expect(page.has("-empty-lang-noData")).toBe(false);
  page.platform.onRequest = () => true;
  await page.search("137 BMF");
  await page.pass(20_000);
  expect(page.text("-btn-device-item-0")).toContain("137 BMF 02");

  page.platform.onRequest = () => false;
  await page.search("174");
  // The former results go as soon as a new search starts, not when it ends.
  expect(page.has("-btn-device-item-0")).toBe(false);
  await page.pass(15_000);
  expect(page.toast()).toBe("The request timed out. Try again later.");
});

test.each([
  ["stays silent", () => false],
  ["finds nothing", () => new Promise((resolve) => setTimeout(resolve, 14_500))],
])("a search that %s says nothing once its tab is left", async (_, onRequest) => {
  const page = await openSelection({}, "carSearch");
  page.platform.onRequest = onRequest;
  await page.search("no such plate");
  await page.tap("-btn-carCollect");
  await page.pass(15_000);
  expect(page.toast()).toBeUndefined();
});

test("attributes that come late don't appear under the next vehicle", async () => {
  const page = await openSelection({}, "carSearch");
  await page.search("ADK");
  // The button for the attributes has no id of its own here and is found as the row's neighbour.
  const inspect = (row: number) => page.tap(page.find(`-btn-device-item-${row}`).nextElementSibling as HTMLElement);
  page.platform.onRequest = () => new Promise((resolve) => setTimeout(resolve, 3000));
  await inspect(0);
  await page.pass(2000);
  await page.tap("-btn-empty-close");
  await inspect(1);
  // The first answer is due at 3 s and the second at 5 s. Now, at 3.5 s, the first has come and
  // must not fill the dialog that waits for the second vehicle.
  await page.pass(1500);
  expect(page.has("-btn-empty-close")).toBe(true);
  await page.pass(1500);
  // The row shows the device id while the attributes show the platform's id, so the vehicle is
  // looked up to compare them.
  const second = page.platform.vehicles.find(({ deviceId }) => page.text("-btn-device-item-1").includes(deviceId));
  expect(page.text("-lang-id")).toBe(`ID:${second?.id}`);
});

test("attributes are shown, also a second time and after the socket was cut", async () => {
  const page = await openSelection({}, "carSearch");
  await page.search("100 ADK");
  const inspect = () => page.tap(page.find("-btn-device-item-0").nextElementSibling as HTMLElement);
  await inspect();
  expect(page.text("-lang-id")).toBe("ID:7000000");
  const tags = (id: string) => [...page.find(id).querySelectorAll(".van-tag")].map((tag) => tag.textContent.trim());
  expect(tags("-lang-algorithm")).toEqual(["ADAS:V6.0.3", "DSM:V6.0.3"]);
  expect(tags("-lang-gnss")).toEqual(["GPS", "BeiDou", "No GLONASS", "No Galileo"]);
  expect(tags("-lang-terminalType")).toHaveLength(6);
  await page.tap("-btn-close");

  // The connection breaks and gets 3 s to return, after which the attributes have to load as
  // before.
  page.cutLine();
  page.mendLine();
  await page.pass(3000);
  await inspect();
  expect(page.text("-lang-hardware")).toContain("V2.1");
  await page.tap("-btn-close");

  // The vehicle is gone from the platform though its row is still listed. The dialog then stays
  // empty and can be closed, without a toast.
  page.platform.vehicles.shift();
  await inspect();
  expect([page.has("-btn-empty-close"), page.toast()]).toEqual([true, undefined]);
  // Code 70004 announces a chosen vehicle, and looking at attributes doesn't choose one.
  expect(page.posted.some(({ code }) => code === 70004)).toBe(false);
});
