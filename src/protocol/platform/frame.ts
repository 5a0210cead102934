import { stringToHexArray } from "../recorder/hex.ts";

/** A frame's header: code, body length and a reserved word, 32 bits each. The body is a Protocol Buffers message. */
const HEADER = 12;

/** A frame of the platform's sockets, as it was read. */
export interface PlatformFrame {
  /** Absent when the bytes are too few for a frame. */
  code?: number;
  body: Uint8Array;
  /** What is wrong with the frame. */
  fault?: string;
}

/** A frame of the platform's sockets. */
export function sendBuffer(code: number, body: Uint8Array): Uint8Array {
  const bytes = new Uint8Array(HEADER + body.length);
  const header = new DataView(bytes.buffer);
  header.setInt32(0, code);
  header.setInt32(4, body.length);
  bytes.set(body, HEADER);
  return bytes;
}

/** A frame that is its header alone. */
export const pant = (code: number) => sendBuffer(code, new Uint8Array());

/** Takes a frame apart. The body is all that follows the header, whatever length the header names. */
export function resBuffer(bytes: Uint8Array): PlatformFrame {
  const body = bytes.subarray(HEADER);
  if (bytes.length < 4) return { body, fault: `no frame, only ${bytes.length} bytes` };
  return { code: new DataView(bytes.buffer, bytes.byteOffset).getInt32(0), body };
}

/**
 * The bytes of a message that a socket delivered as a blob; nothing when it can't be read.
 * No application imports this.
 */
export const decodeBlob = (message: Pick<Blob, "arrayBuffer">): Promise<Uint8Array | undefined> =>
  message.arrayBuffer().then(
    (buffer) => new Uint8Array(buffer),
    () => undefined,
  );

/** The body of a frame that came as a blob. No application imports this. */
export async function resVideoBuffer(message: Pick<Blob, "arrayBuffer">): Promise<Uint8Array | undefined> {
  const bytes = await decodeBlob(message);
  return bytes && resBuffer(bytes).body;
}

/** The bytes of a media frame's payload, which travels as hex text. A text of odd length gives none. */
export function str2Bytes(hex: string): Uint8Array {
  return hex.length % 2 ? new Uint8Array() : stringToHexArray(hex);
}
