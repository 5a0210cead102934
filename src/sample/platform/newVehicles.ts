/*
 * Adds a vehicle to the list it is given, or returns an error code and text and leaves the list as
 * it was. The user's permit, the group, the channel count and duplicates are checked in that
 * order, so the first failure decides the code. The new vehicle starts from a generated one, whose
 * states, place and names are then overwritten.
 */
import { createVehicle, type Fleet, fleets, groups, isUnder, type Vehicle } from "./fleet.ts";
import { mayChangeSettings, type SampleUser } from "./users.ts";

type Names = Pick<Vehicle, "deviceId" | "deviceName" | "deviceSn">;

const MOST_CHANNELS = 32;

/** A recorder that is added by its serial number goes by the end of that number. */
export const namesOf = (deviceSn: string): Names => ({
  deviceSn,
  deviceId: deviceSn.replace(/\D/g, "").slice(-12).padStart(12, "0"),
  deviceName: deviceSn.slice(-8),
});

/** The new vehicle is offline, as its recorder hasn't called yet. */
export function addVehicle(
  vehicles: Vehicle[],
  user: SampleUser,
  { deviceId, deviceName, deviceSn, maxChn, parentNode }: Names & { maxChn: number; parentNode?: { nodeId: number } },
): { errCode: number; errDes?: string } {
  const group = groups.find(({ id }) => id === parentNode?.nodeId);
  if (!mayChangeSettings(user)) return { errCode: 1009, errDes: "You may not add vehicles" };
  if (!group || !isUnder(group, user.group)) return { errCode: 1045, errDes: "The organisation does not exist" };
  if (maxChn < 1 || maxChn > MOST_CHANNELS)
    return { errCode: 400, errDes: `1 to ${MOST_CHANNELS} channels are possible` };
  // An empty serial number is not compared, so several vehicles may lack one, but a device id must
  // be unique.
  if (vehicles.some((known) => known.deviceId === deviceId || (deviceSn && known.deviceSn === deviceSn))) {
    return { errCode: 10543, errDes: "This device has been added already" };
  }

  const home = fleets.find((fleet) => isUnder(fleet, group.id)) as Fleet;
  const vehicle = createVehicle(home, vehicles.length);
  const states = { online: false, ignition: false, inAlarm: false, lowPower: false, located: false };
  // For a group that isn't itself the fleet found, the group's fields win, and the fleet fills in
  // those that the group lacks.
  const place = group === home ? {} : { fleet: { ...home, ...group }, company: group };
  vehicles.push(Object.assign(vehicle, states, place, { deviceId, deviceName, deviceSn, channels: maxChn }));
  return { errCode: 200 };
}
