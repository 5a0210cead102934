export function concat(parts: Uint8Array[]): Uint8Array {
  const bytes = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let length = 0;
  for (const part of parts) {
    bytes.set(part, length);
    length += part.length;
  }
  return bytes;
}

/** Throws on a text that is no Base64. */
export const base64ToBytes = (text: string) => Uint8Array.from(atob(text), (sign) => sign.charCodeAt(0));
