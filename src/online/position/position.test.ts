// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { mounted } from "../../../test/mounted.ts";
import { openOnlinePage } from "../../../test/onlinePage.ts";
import type { Vehicle } from "../../sample/platform/fleet.ts";
import { useOnlineAppStore } from "../host/appStore.ts";
import { useOnlineCarStore } from "../host/carStore.ts";
import { tileSourcesOf } from "../host/tileSources.ts";
import { useGpsApi } from "../map/gpsApi.ts";
import { decodeGpsRecord } from "../map/record/decode.ts";
import { coordinateSetting, readCoordinate } from "./coordinate.ts";
import LocationMap from "./LocationMap.vue";

// A fixed address, so that tests can tell it from coordinates without asking a geocoder.
vi.mock("../map/reverseGeocode.ts", () => ({ reverseGeocode: async () => "1 Apple Street" }));

const LAST_POSITION = "GetDeviceLastGpsCache";
const markers = () => document.querySelectorAll(".leaflet-marker-icon").length;

// After 3 s the countdown is at 7 with one fetch made. The vehicle then leaves the platform, so
// the second fetch, at 10 s, finds nothing and the countdown starts again. Once the page is left,
// 30 s would have room for three more fetches, and none may come.
test("the position is fetched every 10 s; without one the rows are empty and the marker stays", async () => {
  const page = await openOnlinePage("/rtl");
  const fetches = () => page.asked.filter((name) => name === LAST_POSITION).length;
  await page.tap("-btn-toggle");
  expect([page.toast(), markers(), page.has("-btn-driverInfo")]).toEqual([undefined, 1, true]);
  expect(page.text("-lang-moveSpeed")).toMatch(/\d\.\d\d km\/h$/);
  await page.pass(3000);
  expect([page.text("-lang-countdown"), fetches()]).toEqual(["7", 1]);

  page.platform.vehicles.shift();
  await page.pass(7000);
  expect([page.text("-lang-countdown"), fetches(), markers()]).toEqual(["10", 2, 1]);
  expect(page.text("-lang-moveSpeed")).not.toContain("km/h");
  await page.router.push("/");
  await page.pass(30_000);
  expect(fetches()).toBe(2);
});

// With 3 s for each answer, the looks at 2.5, 5 and 7.5 s find first the mask with its message,
// then the message alone, then neither.
test("a slow platform's mask ends with the attributes; after it the page still says that it loads", async () => {
  const page = await openOnlinePage("/rtl");
  page.platform.onRequest = () => new Promise((resolve) => setTimeout(resolve, 3000));
  const { deviceId } = page.platform.vehicles[1] as Vehicle;
  useOnlineCarStore().deviceData = { deviceId };
  for (const state of [
    ["Loading...", false],
    ["Loading...", true],
    [undefined, true],
  ]) {
    await page.pass(2500);
    expect([page.toast(), page.takesTaps()]).toEqual(state);
  }
});

// The id decides what counts as the same vehicle: a new name with the old id keeps the marker and
// the data, a new id with the old name clears them. The platform no longer knows the vehicle in
// either case, so nothing on the page can come from a new answer. The kept case goes first, as the
// other one empties the page.
test("another vehicle begins with an empty map and no data; the same one keeps both while it isn't found", async () => {
  const page = await openOnlinePage("/rtl");
  await page.tap("-btn-toggle");
  await page.tap("-btn-deviceInfo");
  const { deviceId, deviceName } = page.vehicle;
  page.platform.vehicles.shift();
  for (const [chosen, isKept] of [
    [{ deviceId, deviceName: "renamed" }, true],
    [{ deviceId: "new", deviceName }, false],
  ] as const) {
    useOnlineCarStore().deviceData = chosen;
    await page.pass(1000);
    expect([markers(), page.text("-deviceInfo-lang-deviceId").includes(deviceId)]).toEqual([Number(isKept), isKept]);
  }
});

test("a late answer about the former vehicle is dropped, and a silent platform's mask ends", async () => {
  const page = await openOnlinePage("/rtl");
  await page.tap("-btn-toggle");
  await page.tap("-btn-terminalStatus");
  page.platform.onRequest = () => new Promise((resolve) => setTimeout(resolve, 5000));
  // This brings the page to its next refresh, whose answer takes another 5 s. The vehicle changes
  // while that answer is on its way, and the 6 s below let it arrive after the new vehicle's own.
  await page.pass(10_000);
  page.platform.onRequest = () => true;
  const { deviceId, deviceName } = page.platform.vehicles[1] as Vehicle;
  useOnlineCarStore().deviceData = { deviceId, deviceName };
  await page.pass(6000);
  expect(page.text("-statusInfo-lang-deviceName")).toContain(deviceName);

  page.platform.onRequest = () => false;
  useOnlineCarStore().deviceData = { deviceId };
  // The mask still stands after 14 s without an answer and is gone by 16, while the message stays.
  await page.pass(14_000);
  expect([page.toast(), page.takesTaps()]).toEqual(["Loading...", false]);
  await page.pass(2000);
  expect([page.toast(), page.takesTaps()]).toEqual(["Loading...", true]);
});

test("the position row switches to the address; the switch outlives a refresh, the address doesn't", async () => {
  const page = await openOnlinePage("/rtl");
  await page.tap("-btn-toggle");
  await page.tap("-btn-terminalStatus");
  const tapped = async () => {
    await page.tap("-statusInfo-lang-location");
    return page.text("-statusInfo-lang-location");
  };
  expect(await tapped()).toContain("Apple");
  // A refresh falls into these 10 s. The next tap shows coordinates, which proves that the row was
  // still switched to the address; a reset switch would have gone to the address again. The tap
  // after it has to fetch the address anew.
  await page.pass(10_000);
  expect(await tapped()).toMatch(/43\.\d+,7\d\.\d+$/);
  expect(await tapped()).toContain("Apple");
});

// The digits 42 are looked up among the names in the list, and the id found there leads to the
// vehicle. The name in the result is the platform's, not the list's "42".
test("a vehicle is found by the digits of a paragraph", async () => {
  const { vehicle } = await openOnlinePage("/");
  const { getDeviceInfo } = useGpsApi();
  const { deviceId, deviceName } = vehicle;
  const found = await getDeviceInfo('<p>Bus</p><p class="name">42</p>', [{ deviceName: "42", deviceId }]);
  expect(found).toMatchObject({ deviceId, info: { deviceName } });
  expect(await getDeviceInfo("42", [])).toBe("");
});

// Whatever follows the semicolon is ignored. A hemisphere other than 0 makes the degrees negative,
// so 2 works like 1, and a blank one counts as 0. One that is missing or a letter becomes NaN and
// voids the whole reply, as do a missing latitude and another command's name.
test.each([
  ["$COORDINATE,22.5,0,113.25,1;more", { lat: 22.5, lon: -113.25 }],
  ["$COORDINATE,22.5,2,113.25,;", { lat: -22.5, lon: 113.25 }],
  ["$SPEED,22.5,0,113.25,1;", null],
  ["$COORDINATE,,0,113.25,1;", null],
  ["$COORDINATE,22.5,0,113.25;", null],
  ["$COORDINATE,22.5,N,113.25,E;", null],
])("the reply %s", (reply, point) => expect(readCoordinate(reply)).toEqual(point));

// `String(1e-7)` would give "1e-7". The sign isn't written either: it becomes the 1 after the
// latitude.
test("a setting has plain decimals", () => {
  expect(coordinateSetting(-1e-7, 113.25)).toBe("$COORDINATE,0.0000001,1,113.25,0");
});

const wrapped = (cmdText: unknown) => JSON.stringify({ cmdText });

const fields = (page: Awaited<ReturnType<typeof openOnlinePage>>) =>
  ["-inputLng", "-inputLat"].map((id) => (page.find(id) as HTMLInputElement).value);

// The reply to another command doesn't end the wait, so the form is still locked after 9.9 s and
// opens with a failure at 10. The answer that comes then sets no marker and leaves the typed 7
// alone. A new query takes the same answer.
test("a query locks the form until its answer, or for 10 s; an answer after that changes nothing", async () => {
  const page = await openOnlinePage("/positionCalib");
  const answer = wrapped("$COORDINATE,22.5,0,113.2512345678,1;");
  const isLocked = () => [page.find("confrimBtn").hasAttribute("disabled"), page.find("-inputLng").closest("[inert]")];
  await page.tap("searchBtn");
  page.host.callJSResult?.(wrapped("$SPEED,1,0,2,0;"));
  await page.pass(9900);
  expect([page.toast(), ...isLocked()]).toEqual([undefined, true, expect.anything()]);
  await page.pass(100);
  expect([page.toast(), ...isLocked()]).toEqual([expect.stringMatching(/fail/i), false, null]);
  await page.type("-inputLng", "7");
  page.host.callJSResult?.(answer);
  await page.pass(200);
  expect([markers(), ...fields(page)]).toEqual([0, "7", ""]);

  await page.tap("searchBtn");
  page.host.callJSResult?.(answer);
  await page.pass(200);
  expect([page.toast(), markers()]).toEqual([expect.stringMatching(/succe/i), 1]);
  // Coordinates are shown with at least six decimals, but longer ones aren't cut.
  expect(fields(page)).toEqual(["-113.2512345678", "22.500000"]);
  // Longer than the 10 s limit: an answered query must not be reported as failed later.
  await page.pass(15_000);
  expect(page.toast()).toBeUndefined();
});

// OpenStreetMap's column follows from the plain longitude: (116.4074 + 180) / 360 * 2^18 is about
// 215837.3. Amap draws China in a shifted system, GCJ-02, so the same point lies four columns
// further east. A tap must undo that shift, hence the comparison to five digits.
test.each([
  ["amap", "its own tiles", "x=215841&y=99331&z=18"],
  ["google", "OpenStreetMap in its place", "/18/215837/99333.png"],
])("%s with %s shows Beijing where the tiles have it, and a tap there gives it back", async (defaultMap, _, tile) => {
  // A map has no size here, so there is but one tile at a time: in its middle, where taps go too.
  const middle = (of: ParentNode) => [...of.querySelectorAll<HTMLImageElement>(".leaflet-tile")].at(-1)?.src;
  const page = await openOnlinePage("/positionCalib");
  // There are hosts for amap and OpenStreetMap only, which is why google has to be replaced.
  const tileLayer = tileSourcesOf({ VITE_TILE_HOSTS: "amap=amap{s}.test,openStreet=open.test" });
  useOnlineAppStore().$patch({ tileLayer, defaultMap });
  await page.tap("searchBtn");
  page.host.callJSResult?.(wrapped("$COORDINATE,39.9042,0,116.4074,0;"));
  await page.pass(1000);
  expect(middle(document)).toContain(tile);
  await page.type("-inputLng", "");
  await page.tap(document.querySelector(".leaflet-container") as HTMLElement);
  expect(fields(page).map(Number)).toEqual([expect.closeTo(116.4074, 5), expect.closeTo(39.9042, 5)]);

  // Records hold millionths of a degree, so this is the same point as above, and the other map
  // component must pick the same tile.
  const deviceInfo = decodeGpsRecord({ deviceId: "1", latitude: 39_904_200, longitude: 116_407_400 });
  const { root } = mounted(LocationMap, { deviceInfo });
  await page.pass();
  expect(middle(root)).toContain(tile);
});

// The first five rows post nothing, since one bad field is enough to stop a Save. The last becomes
// magnitudes with a 1 for south and west, and loses its trailing zero.
test("only degrees within their range are saved, typed or from the phone, and every Save is told", async () => {
  const page = await openOnlinePage("/positionCalib");
  for (const [lon, lat] of [
    ["", ""],
    ["abc", "1"],
    ["180.1", "1"],
    ["1", "-91"],
    ["1", " "],
    ["-70.250", "-33.5"],
  ]) {
    await page.type("-inputLng", String(lon));
    await page.type("-inputLat", String(lat));
    await page.tap("confrimBtn");
  }
  // The Save from the loop's last row is still unanswered, so this tap sends nothing: its setting
  // is posted once only.
  await page.tap("confrimBtn");
  page.host.callJSResult_Status?.(wrapped("Success"));
  await page.pass();
  expect(page.toast()).toMatch(/succe/i);
  await page.tap("-getLonAndLat");
  page.host.callJSResult_getLocation?.(wrapped({ code: "200", latitude: 43.2, longitude: 76.9 }));
  await page.pass();
  await page.tap("confrimBtn");
  // The entry without a `send` is the request for the phone's location, which goes out between the
  // two settings.
  expect(page.posted.map(({ body }) => Reflect.get(body ?? {}, "send"))).toEqual([
    "$COORDINATE,33.5,1,70.25,1",
    undefined,
    "$COORDINATE,43.2,0,76.9,0",
  ]);
  // Nobody answers the last Save, so it has to be told as failed once its time is up.
  await page.pass(10_000);
  expect(page.toast()).toMatch(/fail/i);
});

// Leaving is put off while a Save is open: for 3 s nothing closes and nothing is told. After the
// answer the message comes first, with the page still there a second later; only a success then
// closes it. The failure has to be the first row, because the second needs the page to be still
// open.
test("who leaves during a Save hears how it ended, and stays after a failure", async () => {
  const page = await openOnlinePage("/positionCalib");
  const closings = () => page.posted.filter(({ code }) => code === 70013).length;
  for (const [result, way, left] of [
    ["Fail", page.back, 0],
    ["Success", async () => expect(page.host.goBackOnePage?.()).toBe(true), 1],
  ] as const) {
    await page.type("-inputLng", "1");
    await page.type("-inputLat", "1");
    await page.tap("confrimBtn");
    // A Save locks the fields and the query button as well, so nothing can change under it.
    expect([page.find("-inputLat").closest("[inert]"), page.find("searchBtn").hasAttribute("disabled")]).toEqual([
      expect.anything(),
      true,
    ]);
    await way();
    await page.pass(3000);
    expect([closings(), page.toast()]).toEqual([0, undefined]);
    page.host.callJSResult_Status?.(wrapped(result));
    await page.pass(1000);
    expect([closings(), page.toast()]).toEqual([0, expect.stringMatching(left ? /succe/i : /fail/i)]);
    await page.pass(5000);
    expect(closings()).toBe(left);
  }
});
