// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { openOnlinePage } from "../../../test/onlinePage.ts";
import type { SamplePlatform } from "../../sample/platform/platform.ts";
import { useOnlineCarStore } from "../host/carStore.ts";
import { quickSpan } from "../kit/span.ts";
import type { GpsRecord } from "../map/record/gpsRecord.ts";
import { setLanguage, t } from "../texts/catalogue.ts";
import { arrowRadius } from "./arrowRadius.ts";
import { prepareTrack, type TrackRecord, trackStatistics, vehicleStops } from "./track.ts";

// Drawing needs a real browser.
vi.mock("./TrackMap.vue", () => ({ default: { render: () => null, methods: { getTrackList() {} } } }));

const TRACK_SERVICE = "SearchDeviceFullGPS";

// The clock stands half an hour past midnight on the first of March, so going back one hour
// already crosses both a day and a month. Range 1000 runs from midnight until now, while 1001 and
// 1003 cover one and three whole days that end with yesterday.
test.each([
  ["1", "2025-02-28 23:30:15", "2025-03-01 00:30:15"],
  ["1000", "2025-03-01 00:00:00", "2025-03-01 00:30:15"],
  ["1001", "2025-02-28 00:00:00", "2025-02-28 23:59:59"],
  ["1003", "2025-02-26 00:00:00", "2025-02-28 23:59:59"],
])("the quick range %s", (range, startTime, endTime) => {
  vi.useFakeTimers({ now: new Date("2025-03-01T00:30:15") });
  expect(quickSpan(range)).toEqual({ startTime, endTime });
});

test("arrows stand further apart from zoom 13 on, and at every point of a narrow map", () => {
  // The world is 256 * 2^zoom pixels wide and spans 360 degrees, so a map of 375 pixels shows
  // about 0.129 degrees at zoom 12 and half of that at zoom 13.
  const radius = (width: number, zoom: number) =>
    arrowRadius({ degrees: (width * 360) / 256 / 2 ** zoom, width, zoom });
  expect([radius(375, 12), radius(375, 13), radius(130, 5)]).toEqual([expect.closeTo(2.86), expect.closeTo(15.9), 0]);
});

test("a track is sorted by time, and measured between the records that have an odometer", async () => {
  await setLanguage("en");
  // Speed and odometer are given in tenths, as the platform sends them: 955 is 95.5 km/h, and
  // 900_604 less 900_001 is 60.3 km. Without an odometer the record has no such entry at all, and
  // is left out of the distance.
  const at = (time: string, speed: number, odometer?: number): GpsRecord => ({
    gpsTime: `2025-03-01 ${time}`,
    speed,
    additionInfo: odometer ? [{ gpsAdditionId: 1, gpsAdditionCtn: [odometer] }] : [],
    sensorTemperatureHumidity: [{ id: 1, isTemperatureEnable: true, temperature: 4.5 }],
  });
  // The records come unsorted, and two share 10:10:00. Sorting keeps these two in the order given,
  // which puts 2 before 95.5 in `speedArr`.
  const records = [at("11:30:20", 40), at("10:10:00", 20, 900_001), at("10:10:00", 955, 900_604), at("10:00:00", 10)];
  const track = prepareTrack(records, [{ id: 1, name: "Cargo" }]);
  expect(track.dataArr[0]?.tempHumidityText).toBe("Cargo:4.5℃/-");
  expect(trackStatistics(track)).toMatchObject({ hours: 1, minutes: 30, seconds: 20, speedArr: [1, 2, 95.5, 4] });
  // The average is taken over hours and minutes without the seconds: 60.3 km in 1.5 h makes 40.20,
  // where 1:30:20 would make 40.05.
  expect(trackStatistics(track)).toMatchObject({ totalMileage: 60.3, averageSpeed: "40.20", maxSpeed: 95.5 });
  // A single record lasts no time, and the average is then 0 instead of a division by zero.
  expect(trackStatistics(prepareTrack([at("10:00:00", 0)]))).toMatchObject({ totalMileage: 0, averageSpeed: "0.00" });
});

// Each row exercises one rule of the distance. A lone wrong record is dropped when its neighbours
// fit each other: 1000, 9000, 1000.6 gives 0.6. When they don't fit, as with a new recorder, just
// the impossible step is left out: 28.9 + 12.5 = 41.4. Two zeros in a row support each other, and
// the way from 0 back to 120 within an hour looks drivable, so the steps add up to 160. The
// difference between the last and the first record, 40, then caps the sum.
test.each<[string, km: number, ...odometer: [time: string, km: number][]]>([
  ["the recorder is replaced", 41.4, ["08:00", 124_800], ["08:20", 124_828.9], ["08:21", 0], ["08:40", 12.5]],
  ["the new one is given the old total", 20, ["08:00", 0], ["08:10", 12], ["08:11", 124_842], ["08:20", 124_850]],
  ["one record is far too high", 0.6, ["08:00", 1000], ["08:01", 9000], ["08:02", 1000.6]],
  ["one record has 0", 0.6, ["08:00", 5], ["08:01", 5.3], ["08:02", 0], ["08:03", 5.6]],
  [
    "two records in a row have 0",
    40,
    ["10:00", 100],
    ["10:30", 120],
    ["10:31", 0],
    ["10:32", 0],
    ["11:32", 120],
    ["12:00", 140],
  ],
  ["the recorder was silent for hours", 410, ["08:00", 1000], ["13:00", 1400], ["13:05", 1410]],
  ["the odometer counts in tens", 20, ["08:00", 990], ["08:01", 1000], ["08:06", 1000], ["08:07", 1010]],
  ["two records have changed places", 0.5, ["08:00", 1000], ["08:00", 1000.4], ["08:00", 1000.2], ["08:01", 1000.5]],
])("the distance driven when %s: %s km", async (_, distance, ...odometer) => {
  await setLanguage("en");
  // The odometer is sent in tenths of a km. Unlike in the test above, a 0 is sent as a reading
  // here and takes part in the measuring.
  const records = odometer.map(([time, km]) => ({
    gpsTime: `2025-03-01 ${time}:00`,
    additionInfo: [{ gpsAdditionId: 1, gpsAdditionCtn: [km * 10] }],
  }));
  expect(prepareTrack(records).allMileage).toBe(distance);
});

test("times without leading zeros are put in order and measured too", async () => {
  await setLanguage("en");
  // As plain text "10:00:05" would sort before "9:59:50". With the zeros added the track runs from
  // 09:05:03 to 10:00:05, which is 55 minutes and 2 seconds.
  const track = prepareTrack(["10:00:05", "9:59:50", "9:5:3"].map((time) => ({ gpsTime: `2025-3-1 ${time}` })));
  expect(trackStatistics(track)).toMatchObject({
    hours: 0,
    minutes: 55,
    seconds: 2,
    timeArr: ["09:05:03", "09:59:50", "10:00:05"],
  });
});

test("without a fix the vehicle stands where it was, and at first where it will be", async () => {
  await setLanguage("en");
  // Latitudes are in millionths of a degree, and 0 stands for a missing fix. None of the records
  // has a time, so sorting leaves them as they are. The first one has no earlier place to fall
  // back on and takes that of the record passed as `first`.
  const { dataArr } = prepareTrack([0, 43e6, 0, 44e6].map((latitude) => ({ latitude })));
  expect(vehicleStops(dataArr, dataArr[1] as TrackRecord).map(({ lat2 }) => lat2)).toEqual([43, 43, 43, 44]);
});

test("a reading that records share is turned into hundredths once", async () => {
  await setLanguage("en");
  // Both records hold the same array and thus the same reading object. Were it converted once per
  // record, -4.5 would become -450 and then -45000.
  const sensorTemperatureHumidity = [{ id: 1, isTemperatureEnable: true, temperature: -4.5 }];
  const { dataArr } = prepareTrack([{ sensorTemperatureHumidity }, { sensorTemperatureHumidity }]);
  expect(dataArr.map(({ tempHumidityParts }) => tempHumidityParts[0]?.tempText)).toEqual(["-4.5℃", "-4.5℃"]);
});

test("a track that outlasts its mask is still said to load, and fills the list that is open by then", async () => {
  const page = await openOnlinePage("/trackPlay");
  // The answer takes 20 s. After 16 s the mask has let go while the toast stays, and the further 5
  // s bring the track into the list opened in between.
  page.platform.onRequest = () => new Promise((resolve) => setTimeout(resolve, 20_000));
  await page.tap("-btn-quickTime-5");
  await page.tap("-btn-search");
  expect([page.toast(), page.takesTaps()]).toEqual(["Loading...", false]);
  await page.pass(16_000);
  expect([page.toast(), page.takesTaps()]).toEqual(["Loading...", true]);
  await page.tap("-lang-overSpeed");
  await page.pass(5000);
  expect([page.toast(), page.has("-overSpeed-btn-group-9")]).toEqual([undefined, true]);
});

test("a track that is asked for before the login has ended waits for it", async () => {
  const prepare = (platform: SamplePlatform) => {
    // Every request takes 3 s, the login included. One second after the tap the login is still
    // out, so the track must not have been asked for. The 7 s in all leave room for both, one
    // after the other.
    platform.onRequest = () => new Promise((resolve) => setTimeout(resolve, 3000));
  };
  const page = await openOnlinePage("/trackPlay", { prepare });
  await page.tap("-btn-quickTime-5");
  await page.tap("-btn-search");
  await page.pass(1000);
  expect([page.asked.includes(TRACK_SERVICE), page.toast()]).toEqual([false, "Loading..."]);
  await page.pass(6000);
  expect([page.toast(), page.text("-btn-slider")]).toEqual([undefined, expect.stringMatching(/^1 \/ \d{4}/)]);
});

async function search(range: number) {
  const page = await openOnlinePage("/trackPlay");
  await page.tap(`-btn-quickTime-${range}`);
  await page.tap("-btn-search");
  await page.pass();
  return page;
}

// The first span is one second short of four days: it is asked for and finds nothing. Four full
// days are refused before any request goes out.
test.each([
  ["2020-01-04 23:59:59", "trickPlay.trickDataFail", true],
  ["2020-01-05 00:00:00", "trickPlay.notOverThreeDays", false],
] as const)("a span from New Year until %s", async (endTime, message, isAsked) => {
  const page = await openOnlinePage("/");
  // The map page takes its span from the session storage, so the form with its quick ranges is
  // bypassed here.
  sessionStorage.setItem("formData", JSON.stringify({ startTime: "2020-01-01 00:00:00", endTime }));
  await page.router.push("/trackPlayMap");
  await page.pass();
  expect([page.toast(), page.asked.includes(TRACK_SERVICE)]).toEqual([t(message), isAsked]);
  // Without a track the position still rests at 1, while the total is 0.
  expect(page.text("-btn-slider")).toBe("1 / 0");
});

test("playback steps twice a second, also behind another tab, and stops at the last record", async () => {
  const page = await search(0);
  const car = useOnlineCarStore();
  const total = Number(page.text("-btn-slider").split("/")[1]);
  await page.tap("-btn-play");
  await page.tap("-lang-overSpeed");
  await page.pass(2000);
  // The middle speed of 50 gives a step each 500 ms, so 2 s lead from position 1 to 5.
  expect([page.toast(), car.playPositionIndex]).toEqual([undefined, 5]);
  // One step before the end saves waiting for the whole track. The next step reaches `total`, and
  // the one after it finds nothing left and ends the playing.
  car.playPositionIndex = total - 1;
  await page.pass(5000);
  expect([car.playPositionIndex, page.has("-btn-pause")]).toEqual([total, false]);
  await page.tap("-btn-stop");
  expect(car.playPositionIndex).toBe(1);

  await page.back();
  await page.pass(100);
  // Back on the form, the range that was searched for is still marked.
  expect(page.find("-btn-quickTime-0").className).toContain("success");
});

test("the lists show ten records a page, and keep their page when they are filtered again", async () => {
  const page = await search(5);
  // Looked up anew at each use, since the pager disappears when the list is empty.
  const pager = () => page.find("-overSpeed-btn-pagination");
  const cards = () => document.querySelectorAll("[id*=overSpeed-btn-group]").length;
  const filter = async (threshold: string) => {
    await page.type("-btn-speedInput", threshold);
    await page.tap("-btn-confirmSpeed");
  };
  await page.tap("-lang-overSpeed");
  const turn = () => page.tap(pager().lastElementChild as HTMLElement);
  await turn();
  await filter("80");
  expect([cards(), page.text("-overSpeed-lang-sort-0").at(-1)]).toEqual([10, "1"]);
  expect(pager().textContent).toMatch(/2\/\d/);
  expect(Number(/[\d.]+/.exec(page.text("-overSpeed-lang-speed-9")))).toBeGreaterThan(80);
  // Further than the shorter list goes.
  await turn();
  await turn();
  await filter("90");
  // The expression wants the same digit on both sides of the slash, as in "3/3": a page beyond the
  // shortened list falls back to its last one.
  expect([cards() > 0, pager().textContent]).toEqual([true, expect.stringMatching(/(\d)\/\1/)]);
  await filter("200");
  expect([cards(), page.has("-overSpeed-lang-noData"), page.has("-overSpeed-btn-pagination")]).toEqual([
    0,
    true,
    false,
  ]);

  await page.tap("-map-lang-alarm");
  expect(page.text("-btn-alarmType")).toMatch(/\([1-9]\d*\)/);
  expect(page.text("-alarmInfo-lang-alarmContent-0")).toMatch(/speed/i);
});
