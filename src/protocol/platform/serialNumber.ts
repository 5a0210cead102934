/** Whether a scanned text is as long as a serial number of the old kind. */
export const hasSerialNumberLength = (text: string) => text.length >= 15 && text.length <= 17;

/** The kind of serial number that a text is; false for a device number or name. */
export function isSNValid(text: string): "old" | "new" | false {
  // A plate with a vehicle's make can be as long: blanks and letters that aren't Latin tell it.
  if (/\s|(?!\p{Script=Latin})\p{L}/u.test(text)) return false;
  if (text.length > 17) return "new";
  return hasSerialNumberLength(text) && /CM0|CMMR|CMMS/.test(text) && "old";
}

/** The eight characters by which the platform knows a new serial number. */
export function processDeviceSN(serialNumber: string): string | null {
  const endsInLetters = /[a-z]/i.test(serialNumber.slice(-5));
  const characters = endsInLetters ? serialNumber.slice(0, -5) : serialNumber.replace(/\D/g, "");
  if (characters.length >= 8) return characters.slice(-8);
  console.error("This serial number has no search key");
  return null;
}

/** The online application's names for both. No application imports them. */
export { isSNValid as getDeviceIdKind, processDeviceSN as toDeviceSearchKey };
