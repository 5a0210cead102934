interface Names {
  deviceId?: string;
  deviceName?: string;
  deviceSn?: string;
}

const plain = (text: string) => text.trim().toLowerCase();

/** The vehicle of this name, id or serial number. A platform also finds those that only contain it: then the first. */
export const bestMatch = <Vehicle extends Names>(vehicles: Vehicle[], text: string): Vehicle | undefined =>
  vehicles.find(({ deviceId = "", deviceName = "", deviceSn = "" }) =>
    [deviceId, deviceName, deviceSn].some((name) => plain(name) === plain(text)),
  ) ?? vehicles[0];
