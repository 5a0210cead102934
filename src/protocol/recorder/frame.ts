import { decToHex } from "./hex.ts";

export const DELIMITER = 0x7e;
const ESCAPE = 0x7d;
export const SERIAL_NUMBER = 1000;
const MAX_BODY = 0x7fff;
/** The header and the check code of a frame without a body. */
export const SHORTEST_CONTENT = 7;
/** Far above the longest frame that a recorder can declare; a run of bytes without a delimiter ends here. */
const MAX_FRAME = 0x100000;

export interface FrameMessage {
  /** Lower case, without leading zeros, at least two digits: 0x0F04 is "f04". */
  hexMessageID: string;
  messageID: number;
  messageProperties: number;
  sequenceNumber: number;
  messageBody: Uint8Array;
  isFragmented: boolean;
  totalFragments?: number;
  fragmentNumber?: number;
  /** The byte in front of the check code. It can lie behind the declared body; recorders put a snapshot's channel there. */
  lastByte: number;
}

export function packFrame(
  messageId: number,
  body: Uint8Array,
  serialNumber = SERIAL_NUMBER,
  fragment?: { total: number; index: number },
): Uint8Array {
  if (body.length > MAX_BODY) throw new RangeError(`A frame holds ${MAX_BODY} bytes, not ${body.length}`);
  const words = [messageId, body.length | (fragment ? 0x8000 : 0), serialNumber];
  if (fragment) words.push(fragment.total, fragment.index);
  const header = words.flatMap((word) => [(word >> 8) & 0xff, word & 0xff]);

  const frame = new Uint8Array((header.length + body.length + 1) * 2 + 2);
  let length = 0;
  let check = 0;
  const put = (byte: number) => {
    check ^= byte;
    if (byte === DELIMITER || byte === ESCAPE) {
      frame[length++] = ESCAPE;
      frame[length++] = byte === DELIMITER ? 2 : 1;
    } else {
      frame[length++] = byte;
    }
  };
  frame[length++] = DELIMITER;
  header.forEach(put);
  body.forEach(put);
  put(check);
  frame[length++] = DELIMITER;
  return frame.slice(0, length);
}

/** As many frames as the body needs; several are marked as fragments, counted from 1. */
export function packFrames(messageId: number, body: Uint8Array): Uint8Array[] {
  const total = Math.ceil(body.length / MAX_BODY);
  if (total <= 1) return [packFrame(messageId, body)];
  return Array.from({ length: total }, (_, index) =>
    packFrame(messageId, body.subarray(index * MAX_BODY, (index + 1) * MAX_BODY), SERIAL_NUMBER, {
      total,
      index: index + 1,
    }),
  );
}

/** The frame as a list of two-digit hex texts. */
export function packMessage(
  messageId: number,
  body: Uint8Array,
  serialNumber: number,
  isFragmented = false,
  totalFragments = 0,
  fragmentNumber = 0,
): string[] {
  const fragment = isFragmented ? { total: totalFragments, index: fragmentNumber } : undefined;
  return decToHex(packFrame(messageId, body, serialNumber, fragment));
}

/** The first frame in the bytes. No application imports this. */
export function parseMessage(bytes: Uint8Array): FrameMessage {
  const start = bytes.indexOf(DELIMITER);
  if (start < 0) throw new Error("Start delimiter not found");
  const end = bytes.indexOf(DELIMITER, start + 1);
  if (end < 0) throw new Error("End delimiter not found");
  const message = readContent(bytes.subarray(start + 1, end));
  if (!message) throw new Error("Invalid checksum");
  return message;
}

/** Cuts a stream of bytes into frames, however the stream was split; what doesn't check out is skipped. */
export class FrameReader {
  private inFrame = false;
  private kept = new Uint8Array(0x1000);
  private keptLength = 0;

  feed(bytes: Uint8Array): FrameMessage[] {
    const messages: FrameMessage[] = [];
    let start = 0;
    // Any delimiter may open a frame, even one that seemed to close the last: the bytes before it may be damaged.
    for (let end = bytes.indexOf(DELIMITER); end >= 0; end = bytes.indexOf(DELIMITER, start)) {
      if (this.inFrame && (end > start || this.keptLength > 0)) {
        const message = readContent(this.join(bytes.subarray(start, end)));
        if (message) messages.push(message);
      }
      this.inFrame = true;
      this.keptLength = 0;
      start = end + 1;
    }
    if (this.inFrame) this.keep(bytes.subarray(start));
    return messages;
  }

  /** Forgets a frame that has begun. */
  reset(): void {
    this.inFrame = false;
    this.keptLength = 0;
  }

  private join(end: Uint8Array): Uint8Array {
    if (this.keptLength === 0) return end;
    this.keep(end);
    return this.kept.subarray(0, this.keptLength);
  }

  private keep(bytes: Uint8Array) {
    const length = this.keptLength + bytes.length;
    if (length > MAX_FRAME) {
      this.reset();
      return;
    }
    if (length > this.kept.length) {
      const longer = new Uint8Array(Math.min(MAX_FRAME, length * 2));
      longer.set(this.kept.subarray(0, this.keptLength));
      this.kept = longer;
    }
    this.kept.set(bytes, this.keptLength);
    this.keptLength = length;
  }
}

/** Reads what stood between two delimiters; nothing when it is damaged. */
function readContent(escaped: Uint8Array): FrameMessage | undefined {
  if (escaped.length < SHORTEST_CONTENT) return undefined;
  const content = removeEscapes(escaped);
  const end = content.length - 1;
  let check = 0;
  for (let index = 0; index < end; index++) check ^= content[index] as number;
  if (end < 6 || check !== content[end]) return undefined;

  const word = (offset: number) => ((content[offset] as number) << 8) | (content[offset + 1] as number);
  const messageID = word(0);
  const messageProperties = word(2);
  const isFragmented = messageProperties >= 0x8000;
  if (isFragmented && end < 10) return undefined;
  const bodyStart = isFragmented ? 10 : 6;
  return {
    hexMessageID: messageID.toString(16).padStart(2, "0"),
    messageID,
    messageProperties,
    sequenceNumber: word(4),
    messageBody: content.subarray(bodyStart, Math.min(end, bodyStart + (messageProperties & MAX_BODY))),
    isFragmented,
    ...(isFragmented && { totalFragments: word(6), fragmentNumber: word(8) }),
    lastByte: content[end - 1] as number,
  };
}

/** Always gives bytes of its own, so that a message outlives the buffer it came in. */
export function removeEscapes(escaped: Uint8Array): Uint8Array {
  // Not slice(), which gives a view when the bytes are Node's.
  const bytes = new Uint8Array(escaped);
  let length = 0;
  let start = 0;
  for (let end = escaped.indexOf(ESCAPE); end >= 0; end = escaped.indexOf(ESCAPE, start)) {
    bytes.copyWithin(length, start, end);
    length += end - start;
    const code = escaped[end + 1];
    if (code === 2) bytes[length++] = DELIMITER;
    else if (code === 1) bytes[length++] = ESCAPE;
    start = end + 2;
  }
  if (start === 0) return bytes;
  bytes.copyWithin(length, start);
  return bytes.subarray(0, length + Math.max(0, bytes.length - start));
}
