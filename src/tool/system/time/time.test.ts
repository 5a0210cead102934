// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { h } from "vue";
import { openDevicePage } from "../../../../test/devicePage.ts";
import { useCarStore } from "../../stores.ts";
import { type Clock, clockSetting, dateText, laterBy, readClock, withPhoneTime } from "./clock.ts";
import SummerTime from "./SummerTime.vue";
import SystemTime from "./SystemTime.vue";
import { convertToUTCPLusNTime } from "./timeZone.ts";

afterEach(() => void vi.unstubAllEnvs());

test.each([
  ["2024,1,5,8,5,7,0,1,0,8,2,x", "2024,1,5,08,05,07,0,1,0,08,2,x"],
  ["2024,1,5,8,5,7,9,7,3,05,4", "2024,1,5,08,05,07,9,7,3,05,4"],
  ["99,2,31,8,5,7,0,1", "99,2,31,08,05,07,0,1"],
  ["2024,1,5,8,x,7", undefined],
])("the clock %s goes back as %s", (fields, written) => {
  const clock = readClock(fields.split(","));
  expect(clock && clockSetting(clock)).toEqual(written && [`$SYSTEMTIME,${written}`]);
});

test.each([
  ["2024,2,9,8,5,7", 600_000, "2024,2,9,08,15,07"],
  ["2024,2,29,23,59,58", 1900, "2024,03,01,00,00,00"],
  ["x,2,9,8,5,7", 600_000, "x,2,9,08,05,07"],
])("the clock %s is after %i ms %s", (fields, ms, later) => {
  expect(clockSetting(laterBy(readClock(fields.split(",")) as Clock, ms))).toEqual([`$SYSTEMTIME,${later}`]);
});

test("a Save sets the clock back neither by the time that the page was open nor after a pick", async () => {
  const page = await openDevicePage(SystemTime, { commands: { $SYSTEMTIME: "$SYSTEMTIME,2024,1,5,8,5,7,0,1,0,8,0;" } });
  const minuteLater = async () => {
    await page.pass(60_000);
    await page.tap("Save");
    return page.sent.at(-1)?.split(",").slice(4, 7).join(":");
  };
  expect(await minuteLater()).toBe("08:06:08");
  await page.pick("System time", "23");
  expect(await minuteLater()).toBe("23:05:07");
  expect(await minuteLater()).toBe("23:06:07");
  await page.pick("System date", "07");
  expect(await minuteLater()).toBe("23:07:09");
});

test("the date shows in each pattern", () => {
  const texts = ["0", "1", "2", "9"].map((pattern) => dateText(["2024", "1", "5"], pattern));
  expect(texts).toEqual(["2024-01-05", "01-05-2024", "05-01-2024", "2024-01-05"]);
});

test.each([
  ["Asia/Kathmandu", "+", "0,05,3"],
  ["America/St_Johns", "-", "1,03,2"],
  ["America/St_Johns", undefined, "1,03,2"],
  ["UTC", undefined, "0,00,0"],
])("the phone's time in %s with the sign %s", (zone, sign, written) => {
  vi.stubEnv("TZ", zone);
  const clock = readClock("2000,1,1,0,0,0,0,1,0,8,0".split(",")) as Clock;
  const setting = clockSetting(withPhoneTime(clock, new Date(2024, 0, 5, 8, 5, 7), sign));
  expect(setting).toEqual([`$SYSTEMTIME,2024,01,05,08,05,07,0,1,${written}`]);
});

test("a recorder's own time sources go by their codes, and a synchronisation is done when it says so", async () => {
  const commands = { $CALIBRATIONTIMETYPE: "$CALIBRATIONTIMETYPE,No*0,NTP*7,Radio*2;" };
  const withFunction333 = () => {
    useCarStore().setFunctionListStr("41,333");
    return h(SystemTime);
  };
  const page = await openDevicePage(withFunction333, { commands });
  expect(page.sent).toEqual(["$CALIBRATIONTIMETYPE", "$SYSTEMTIME"]);
  expect(page.row("Time synchronization").textContent).toContain("Radio");
  await page.pick("Time synchronization", "NTP");
  await page.tap("Synchronize mobile phone time");
  expect(page.sent.at(-1)?.split(",")[8]).toBe("7");
  expect(page.text()).toContain("Synchronization completed");
  page.vehicle.change("$SYSTEMTIME", { set: () => false });
  await page.tap("Synchronize mobile phone time");
  expect(page.text()).toContain("Setup failed");
});

test("summer time is picked only while it is on, and what has no text goes back", async () => {
  const page = await openDevicePage(SummerTime, { commands: { $DST: "$DST,0,2,4,0,120,12,4,0,1500,x,y;" } });
  await expect(page.pick("Current week", "Fourth")).rejects.toThrow();
  page.row("Enable").click();
  await page.pass(0);
  await page.pick("Current week", "Fourth");
  await page.pick("Time(hh:mm)", "45");
  await page.tap("Save");
  expect(page.sent.at(-1)).toBe("$DST,1,2,3,0,165,12,4,0,1500");
});

test.each([
  ["Asia/Shanghai", "2024-03-01 02:00:00", 0, "2024-02-29 18:00:00"],
  ["America/Bogota", "2024-12-31 20:00:00", 14, "2025-01-01 15:00:00"],
  ["UTC", "0099-01-05 17:08:53", 1, "99-01-05 18:08:53"],
])("in %s, %s is in UTC+%i %s", (zone, local, target, text) => {
  vi.stubEnv("TZ", zone);
  expect(convertToUTCPLusNTime(local, target, true)).toBe(text);
  expect(convertToUTCPLusNTime(local, target).year).toBe(Number.parseInt(text, 10));
});

test.each([
  ["nonsense", 5.5, "zone"],
  ["2024-01-05 08:00:00", 15, "zone"],
  ["2024-1-5 08:00:00", 0, "form"],
  ["2023-02-29 08:00:00", 0, "invalid"],
  ["2024-13-01 08:00:00", 0, "invalid"],
])("%s to UTC+%d fails: %s", (local, target, word) => {
  expect(() => convertToUTCPLusNTime(local, target)).toThrow(word);
});
