/*
 * Computes what a vehicle's recorder would report, from its route and the time alone, so nothing
 * is stored and the same moment gives the same place again. The inner reporter builds one report;
 * lastPosition asks it for the current moment and adds driver and names, while track asks it at
 * regular steps. Vehicles with their ignition off are held at the place they had two hours before
 * the program started.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import dayjs from "dayjs";
import { type DeviceLastGpsSchema, SensorAlarmType } from "../../protocol/platform/gen/provisional_pb.ts";
import { DATE_TIME } from "../../protocol/platform/time.ts";
import { fleets, type Vehicle } from "./fleet.ts";
import { createRoute, type Moment } from "./route.ts";

type Report = Omit<MessageInitShape<typeof DeviceLastGpsSchema>, "$typeName">;

const KEPT_DAYS = 3;
const SPEED_LIMIT = 80;
/** The fleet with cooled loads, whose recorders report every 5 s and not every 15 s. */
const LONG_HAUL = 12;
const DRIVERS = ["Aidar Nurlanov", "Elena Kim", "Marat Ospanov", "Sergey Volkov", "Dana Akhmetova"];
/** Vehicles with their ignition off have stood since then. */
const PARKED_AT = Date.now() - 2 * 3_600_000;
const ODOMETERS_SET_AT = Date.now() - 30 * 86_400_000;

export const sensorNames = [{ id: 1, name: "Cargo" }];

export function lastPosition(vehicle: Vehicle): Report {
  const time = vehicle.online ? Date.now() : PARKED_AT;
  // The scale of 100 turns 3.5 degrees into 350 here, while tracks use a scale of 1.
  const report = reporter(vehicle)(time, 100);
  // At 10:20 the shift began at 07:00, which makes 12,000 s on duty.
  const shift = dayjs(time).startOf("hour").subtract(3, "hour");
  const driver = {
    driverName: DRIVERS[vehicle.id % DRIVERS.length],
    driverCardTime: shift.unix(),
    driverOperationDuration: dayjs(time).diff(shift, "second"),
  };
  const onDuty = vehicle.ignition ? [{ gpsAdditionId: 254, platformExtra: { driver } }] : [];
  // Each report has flag arrays of its own, so changing them here touches no other report.
  if (vehicle.inAlarm) report.alarmInfo[0] = 1;
  if (!vehicle.located) report.stateInfo[1] = 0;
  return {
    ...report,
    additionInfo: [...report.additionInfo, ...onDuty],
    deviceName: vehicle.deviceName,
    company: vehicle.company.text,
  };
}

/** The reports between two local times, as far as the platform has kept them. */
export function track(vehicle: Vehicle, start: string, end: string): Report[] {
  const step = vehicle.fleet.id === LONG_HAUL ? 5000 : 15_000;
  // An earlier start is moved up to midnight three days ago, and a later end back to now or to the
  // time of parking. If that leaves the start after the end, the track is empty.
  const first = Math.max(+dayjs(start), +dayjs().startOf("day").subtract(KEPT_DAYS, "day"));
  const last = Math.min(+dayjs(end), vehicle.online ? Date.now() : PARKED_AT);
  const report = reporter(vehicle);
  const reports: Report[] = [];
  // Times are rounded up to whole steps, so overlapping requests return the same reports: with 15
  // s, a start at 10:00:07 gives 10:00:15 first.
  for (let time = Math.ceil(first / step) * step; time <= last; time += step) reports.push(report(time, 1));
  return reports;
}

/** What the vehicle's recorder reports at a time; temperatures are in degrees times the scale. */
function reporter(vehicle: Vehicle) {
  // A vehicle may belong to a group that isn't in fleets; it then drives from the first fleet's
  // depot.
  const [latitude = 0, longitude = 0] = (fleets.find(({ id }) => id === vehicle.fleet.id) ?? fleets[0])?.depot ?? [];
  const route = createRoute({ latitude, longitude }, vehicle.id);
  // After parking, place and distance stay those of that moment, so the odometer stands still too.
  const momentAt = (time: number): Moment =>
    vehicle.ignition || time < PARKED_AT ? route(time) : { ...route(PARKED_AT), activity: "resting", speed: 0 };
  // Chosen so that thirty days before the start the odometer showed 20,000 km plus 1500 for each
  // step of the remainder: 24,500 km for id 3.
  const odometerZero = route(ODOMETERS_SET_AT).distance - 20_000 - (vehicle.id % 97) * 1500;

  return (time: number, scale: number) => {
    const { activity, speed, direction, distance, leg, ...place } = momentAt(time);
    // The distance of the day, further down, turns this clock back to midnight. The date and time
    // fields therefore come from now, which holds its own copy.
    const clock = new Date(time);
    const now = dayjs(clock);
    const isOpen = activity === "delivering";
    const item = (gpsAdditionId: number, ...gpsAdditionCtn: number[]) => ({ gpsAdditionId, gpsAdditionCtn });
    const tenths = (value: number) => Math.round(value * 10);
    // An open door gives 9.5 degrees and the alarm. Otherwise the leg decides: leg 6 gives 3 + 2 /
    // 2 = 4 degrees, or 400 at a scale of 100.
    const cargo = {
      id: 1,
      isTemperatureEnable: true,
      isHumidityEnable: true,
      temperature: (isOpen ? 9.5 : 3 + (leg % 4) / 2) * scale,
      humidity: 60 + (leg % 9),
      temperatureAlarm: isOpen ? SensorAlarmType.HIGH_TEMPERATURE : SensorAlarmType.UNSPECIFIED,
    };
    // Conditions on the leg's number hold for the whole leg, so a fault lasts over several reports
    // and doesn't flicker.
    return {
      deviceId: vehicle.deviceId,
      latitude: Math.round(place.latitude * 1e6),
      longitude: Math.round(place.longitude * 1e6),
      speed: tenths(speed),
      direction,
      gpsTime: now.format(DATE_TIME),
      // Overspeed, and an antenna with a loose contact.
      alarmInfo: flags({ 1: speed > SPEED_LIMIT, 5: leg % 53 === 20 }),
      // Ignition, position fixed, rear door.
      stateInfo: flags({ 0: activity !== "resting", 1: true, 15: isOpen }),
      additionInfo: [
        item(1, tenths(distance - odometerZero)),
        item(3, tenths(speed * 1.02)),
        item(48, 14 + (leg % 15)),
        item(49, 36 + (leg % 14)),
        item(234, now.year(), now.month() + 1, now.date(), now.hour(), now.minute(), now.second()),
        item(235, tenths(distance - momentAt(clock.setHours(0, 0, 0, 0)).distance)),
        ...(leg % 47 === 11 ? [item(21, 0, 0, 1, 0)] : []),
        ...(leg % 71 === 30 ? [item(23, 1)] : []),
      ],
      sensorTemperatureHumidity: vehicle.fleet.id === LONG_HAUL ? [cargo] : [],
    };
  };
}

/** A word of 32 flags, one number each. */
function flags(set: Record<number, boolean>): number[] {
  // Positions that aren't named stay 0: { 1: true, 5: false } sets index 1 alone.
  const word = Array<number>(32).fill(0);
  for (const [position, isSet] of Object.entries(set)) word[Number(position)] = Number(isSet);
  return word;
}
