/*
 * Builds the sample world's companies, fleets and vehicles. Groups form a tree through their
 * parent ids, which decides who falls under whom. The vehicles are computed from their running
 * index alone, so each start gives the same ones with the same plates, numbers and states. They
 * are plain mutable objects, and a recorder is made for one only when it is first asked for.
 */
import { DeviceListGroupType } from "../../protocol/platform/gen/platform_pb.ts";
import { registration } from "../recorder/commands/registration.ts";
import { createSampleVehicle, type SampleVehicle } from "../recorder/vehicle.ts";

/**
 * A parent id of 0 matches no group and so marks the top of the tree.
 */
export interface Group {
  id: number;
  parentId: number;
  text: string;
  groupType: DeviceListGroupType;
}

/**
 * The number of vehicles says how many to create, not how many are online.
 */
export interface Fleet extends Group {
  vehicles: number;
  /** The last part of its plates. */
  region: string;
  depot: [latitude: number, longitude: number];
}

export interface Vehicle {
  id: number;
  fleet: Group;
  company: Group;
  deviceId: string;
  /** The plate. */
  deviceName: string;
  deviceSn: string;
  channels: number;
  /** Its cameras send H.265, which not every browser takes over WebRTC. */
  isH265: boolean;
  /**
   * A new vehicle that is offline also has the ignition, alarm, low power and located flags off.
   */
  online: boolean;
  ignition: boolean;
  inAlarm: boolean;
  lowPower: boolean;
  located: boolean;
  recorder: SampleVehicle;
}

export const CHANNELS = 4;

/** Fuel and power can be cut through the platform only, so a recorder alone doesn't know them. */
const circuits = { $FUELANDELECTSTATUS: "$FUELANDELECTSTATUS,0,0;" };

/**
 * Has to stand above the fleets, whose helper reads the fleet type while the list is being built.
 */
const { GroupComp, GroupFleet } = DeviceListGroupType;
const companies: Group[] = [
  { id: 1, parentId: 0, text: "Steppe Logistics", groupType: GroupComp },
  { id: 2, parentId: 1, text: "Caspian Fuel Transport", groupType: GroupComp },
];
export const fleets: Fleet[] = [
  fleet(11, 1, "Almaty city buses", 42, "02", [43.238, 76.945]),
  fleet(12, 1, "Almaty long haul", 36, "02", [43.34, 77.01]),
  fleet(13, 1, "Astana deliveries", 34, "01", [51.128, 71.43]),
  fleet(14, 1, "Karaganda construction", 28, "09", [49.806, 73.085]),
  fleet(15, 1, "School buses", 24, "01", [51.165, 71.395]),
  fleet(16, 2, "Aktau tankers", 20, "12", [43.65, 51.16]),
  fleet(17, 2, "Atyrau tankers", 16, "06", [47.107, 51.914]),
];
export const groups: Group[] = [...companies, ...fleets];

function fleet(id: number, parentId: number, text: string, vehicles: number, region: string, depot: Fleet["depot"]) {
  return { id, parentId, text, groupType: GroupFleet, vehicles, region, depot };
}

/** Whether a group is the other one or lies below it. */
export function isUnder(group: Group | undefined, top: number): boolean {
  // The climb ends here, above the topmost group. Fleet 16 is under 1 by way of company 2, while
  // fleet 11 goes from 1 to nothing and so isn't under 2.
  if (!group) return false;
  return (
    group.id === top ||
    isUnder(
      groups.find(({ id }) => id === group.parentId),
      top,
    )
  );
}

export function createFleet(): Vehicle[] {
  // Repeats each fleet once per vehicle, so the index runs on across fleets: 0 to 41 are city
  // buses, 42 to 77 long haul, 200 vehicles in all.
  const owners = fleets.flatMap((fleet) => Array<Fleet>(fleet.vehicles).fill(fleet));
  return owners.map(createVehicle);
}

export function createVehicle(fleet: Fleet, index: number): Vehicle {
  // The remainders spread the states unevenly over the fleet. Index 3 and index 5 are offline;
  // index 8 is online in low power, hence with the ignition off.
  const online = index % 7 !== 3 && index % 11 !== 5;
  const lowPower = online && index % 23 === 8;
  const digits = String(91_000_000 + index * 7919);
  let recorder: SampleVehicle | undefined;
  return {
    id: 7_000_000 + index,
    fleet,
    company: companies.find(({ id }) => id === fleet.parentId) as Group,
    deviceId: `0139${30_500_000 + index * 131}`,
    deviceName: `${100 + ((index * 37) % 900)} ${letters(index)} ${fleet.region}`,
    deviceSn: index % 2 ? `X5PRO24${digits}01A7C` : `CM024050${digits}`,
    channels: index % 50 === 6 ? 6 : CHANNELS,
    isH265: index % 10 === 2,
    online,
    ignition: online && !lowPower && index % 5 !== 2,
    inAlarm: online && index % 19 === 4,
    lowPower,
    located: online && index % 29 !== 7,
    // Made from the id and plate at the first read and then kept, so a later change of the id has
    // to be set on the recorder too.
    get recorder() {
      recorder ??= createSampleVehicle({ ...circuits, $BUS: registration(this.deviceId, this.deviceName) });
      return recorder;
    },
  };
}

/**
 * Thirteen letters to choose from: index 1 gives places 1, 8 and 18, the last wrapping to 5, so
 * "BMF" and the plate "137 BMF 02".
 */
const letters = (index: number) =>
  [index, index * 5 + 3, index * 11 + 7].map((place) => "ABCDEFHKMOPTX".charAt(place % 13)).join("");
