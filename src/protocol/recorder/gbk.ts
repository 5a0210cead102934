const decoder = new TextDecoder("gbk");
let codes: Map<string, number> | undefined;

function decode(bytes: Uint8Array): string {
  return decoder.decode(bytes);
}

/** Characters that GBK lacks become "?". */
function encode(text: string): Uint8Array {
  const bytes = new Uint8Array(text.length * 2);
  let length = 0;
  for (const character of text) {
    const ascii = character.charCodeAt(0);
    if (ascii < 0x80) {
      bytes[length++] = ascii;
      continue;
    }
    codes ??= readCodes();
    const code = codes.get(character);
    if (code === undefined) {
      bytes[length++] = 0x3f;
    } else {
      bytes[length++] = code >> 8;
      bytes[length++] = code & 0xff;
    }
  }
  return bytes.subarray(0, length);
}

/** The recorder's character set: texts travel as GBK. */
export const iconv = { decode, encode };

/**
 * The first letter of a typed text that doesn't arrive: GBK has no Thai, Arabic or Vietnamese ones, for example. What
 * the recorder itself had cut in two or garbled ("\ufffd") doesn't count.
 */
export function lostLetter(text: string): string | undefined {
  for (const letter of text.matchAll(/[^\0-\x7f\ufffd]/gu)) {
    codes ??= readCodes();
    if (!codes.has(letter[0])) return letter[0];
  }
}

/** The decoder's own table, turned round: every pair of bytes on a line of its own, decoded at once. */
function readCodes(): Map<string, number> {
  const pairs: number[] = [];
  const lines: number[] = [];
  for (let lead = 0x81; lead <= 0xfe; lead++) {
    for (let trail = 0x40; trail <= 0xfe; trail++) {
      pairs.push((lead << 8) | trail);
      lines.push(lead, trail, 0x0a);
    }
  }
  const table = new Map<string, number>();
  for (const [index, character] of decode(Uint8Array.from(lines)).split("\n").entries()) {
    const pair = pairs[index];
    if (pair !== undefined && character.length === 1 && character !== "\ufffd" && !table.has(character)) {
      table.set(character, pair);
    }
  }
  return table;
}
