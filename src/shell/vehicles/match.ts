interface Names {
  deviceId?: string;
  deviceName?: string;
  deviceSn?: string;
}

const plain = (text: string) => text.trim().toLowerCase();

/**
 * The vehicle of this name, id or serial number. A platform also finds those that only contain it: then the first. A
 * serial number means one vehicle, and not every reply repeats it: then none of several.
 */
export function bestMatch<Vehicle extends Names>(
  vehicles: Vehicle[],
  text: string,
  isSerialNumber: boolean,
): Vehicle | undefined {
  const exact = vehicles.find(({ deviceId = "", deviceName = "", deviceSn = "" }) =>
    [deviceId, deviceName, deviceSn].some((name) => plain(name) === plain(text)),
  );
  const [first] = vehicles;
  const isClear = !isSerialNumber || vehicles.every(({ deviceId }) => deviceId === first?.deviceId);
  return exact ?? (isClear ? first : undefined);
}
