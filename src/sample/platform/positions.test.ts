/*
 * Checks the generated tracks against themselves: distances between reported places must agree
 * with the odometer, and the wanted events must occur within a day. It also checks the limits of
 * the kept history and the sample map's addresses.
 */
import dayjs from "dayjs";
import { expect, test } from "vitest";
import { createFleet, type Vehicle } from "./fleet.ts";
import { answerMapRequest } from "./map.ts";
import { track } from "./positions.ts";
import { kilometres } from "./streets.ts";

const vehicle = createFleet()[0] as Vehicle;
/**
 * Counts days backwards, so a negative number lies in the future.
 */
const day = (back: number, time: string) => dayjs().subtract(back, "day").format(`YYYY-MM-DD ${time}`);

test("a day's track has no jumps, an odometer that follows it, stops, overspeed and faults", () => {
  const reports = track(vehicle, day(1, "00:00:00"), day(1, "23:59:59"));
  const places = reports.map(({ latitude = 0, longitude = 0 }) => ({
    latitude: latitude / 1e6,
    longitude: longitude / 1e6,
  }));
  // The first place is measured against itself and adds 0.
  const steps = places.map((place, index) => kilometres(places[index - 1] ?? place, place));
  // The odometer is the first addition, in tenths of a kilometre.
  const odometer = (index: number) => Number(reports.at(index)?.additionInfo?.[0]?.gpsAdditionCtn?.[0]) / 10;
  // The fastest leg peaks at 66 × 1.4 = 92.4 km/h, which is 0.385 km in 15 s.
  expect(Math.max(...steps)).toBeLessThan(0.45);
  expect(steps.reduce((sum, step) => sum + step) / (odometer(-1) - odometer(0))).toBeCloseTo(1, 1);
  // Standing with the ignition flag off.
  expect(reports.some(({ speed, stateInfo }) => !speed && !stateInfo?.[0])).toBe(true);
  expect([1, 5].map((alarm) => reports.some(({ alarmInfo }) => alarmInfo?.[alarm]))).toEqual([true, true]);
});

test("nothing is kept of the future, or of more than three days ago", () => {
  expect(track(vehicle, day(-1, "00:00:00"), day(-1, "12:00:00"))).toEqual([]);
  // The range ends 10 s after the oldest midnight kept, so with a step of 15 s one report fits.
  expect(track(vehicle, day(5, "00:00:00"), day(3, "00:00:10"))).toMatchObject([{ gpsTime: day(3, "00:00:00") }]);
});

test("the sample world has addresses near its depots only", () => {
  expect(answerMapRequest("reverse?lat=43.24&lon=76.95")?.body).toMatch(/Street, Almaty/);
  expect(answerMapRequest("reverse?lat=0&lon=0")?.body).toBe("{}");
});
