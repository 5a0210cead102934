import { packFrame, removeEscapes } from "../../protocol/recorder/frame.ts";
import { iconv } from "../../protocol/recorder/gbk.ts";
import { decimalArrayToBinaryString, decToHex, stringToHexArray } from "../../protocol/recorder/hex.ts";
import { encode9101 } from "../../protocol/recorder/requests.ts";

export const STREAM_PORT = 10003;
/** How far a picture's length may lie from the announced one. */
const TOLERANCE = 150;

let serialNumber = 1000;

type Reply = { code: string; text: string } | { code: "0f06"; image: string; channel: number } | { code?: undefined };

/** The first form of the recorder's frames: serial numbers are counted, and a picture comes in pieces of any length. */
export function legacyFrames() {
  let collected = new Uint8Array();
  let expected = 0;

  /** The picture once it is whole. */
  function collect(piece: Uint8Array): Reply {
    collected = Uint8Array.of(...collected, ...piece);
    if (Math.abs(collected.length - expected) >= TOLERANCE && collected.at(-1) !== 0x7e) return {};
    const frame = collected.subarray(1, -1);
    collected = new Uint8Array();
    const image = decimalArrayToBinaryString(removeEscapes(frame.subarray(6, -2)));
    return { image, channel: frame.at(-2) ?? 0, code: "0f06" };
  }

  return {
    decToHex,
    /** A frame without a body. */
    pant: () => JSON.stringify(["7E", "00", "02", "00", "00", "00", "02", "00", "7E"]),

    /** A text query, a snapshot request, or with any other kind a request for a live stream to the address in `text`. */
    encodeHexMsg(text: string, kind: string): string[] {
      const body = kind === "8f04" || kind === "8f06" ? iconv.encode(text) : encode9101(text, STREAM_PORT, 1, 1, 0);
      serialNumber++;
      const [, ...frame] = decToHex(packFrame(Number(`0x${kind}`), body, Number(`0x${serialNumber % 10_000}`)));
      frame.pop();
      // One digit below 16; an escaped check code keeps its two bytes.
      const check = frame.pop() ?? "";
      return ["7E", ...frame, frame.at(-1) === "7d" ? check : check.replace(/^0/, ""), "7E"];
    },

    decodeHexMsg(hex: string) {
      const piece = stringToHexArray(hex);
      const content = piece.subarray(1, -1);
      const header = [...content.subarray(0, 2)];
      const hexHeader = decToHex(header);
      const hexHeaderStr = hexHeader.join("");
      const length = ((content[2] ?? 0) << 8) | (content[3] ?? 0);
      let data: Reply = {};
      if (hexHeaderStr === "0f04") {
        data = { text: iconv.decode(removeEscapes(content.subarray(6, 6 + length))), code: hexHeaderStr };
      } else if (hexHeaderStr === "8001") {
        console.log("0f8001 ----->", content.at(-2));
      } else {
        if (hexHeaderStr === "0f06") {
          collected = new Uint8Array();
          expected = length;
        }
        data = collect(piece);
      }
      return { header, hexHeader, hexHeaderStr, data };
    },
  };
}
