const encoder = new TextEncoder();
const decoder = new TextDecoder("latin1");

/** The two digits of a byte as they lie in memory, so that one assignment writes both. */
const pairs = new Uint16Array(encoder.encode(decToHex(Array(256).keys()).join("")).buffer);

const values = new Uint8Array(256);
for (let value = 0; value < 16; value++) {
  const digit = value.toString(16);
  values[digit.charCodeAt(0)] = value;
  values[digit.toUpperCase().charCodeAt(0)] = value;
}

/** Hex text, two characters a byte, to bytes. */
export function stringToHexArray(hex: string): Uint8Array {
  const digits = encoder.encode(hex);
  const bytes = new Uint8Array(digits.length >> 1);
  for (let index = 0; index < bytes.length; index++) {
    const high = values[digits[index * 2] as number] as number;
    bytes[index] = (high << 4) | (values[digits[index * 2 + 1] as number] as number);
  }
  return bytes;
}

export function bytesToHex(bytes: Uint8Array): string {
  const text = new Uint16Array(bytes.length);
  for (let index = 0; index < bytes.length; index++) text[index] = pairs[bytes[index] as number] as number;
  return decoder.decode(text);
}

export function decToHex(numbers: Iterable<number>): string[] {
  return Array.from(numbers, (number) => number.toString(16).padStart(2, "0"));
}

/** Bytes to their Base64 text. */
export function decimalArrayToBinaryString(bytes: Uint8Array): string {
  let text = "";
  // A call takes a limited number of arguments.
  for (let start = 0; start < bytes.length; start += 0x2000) {
    text += String.fromCharCode(...bytes.subarray(start, start + 0x2000));
  }
  return btoa(text);
}
