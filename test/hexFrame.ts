import { packFrame } from "../src/protocol/recorder/frame.ts";
import { iconv } from "../src/protocol/recorder/gbk.ts";
import { bytesToHex } from "../src/protocol/recorder/hex.ts";

/** A recorder's frame, as the device plug-in hands it to the shell. */
export const hexFrame = (id: number, body: string | Iterable<number>) =>
  bytesToHex(packFrame(id, typeof body === "string" ? iconv.encode(body) : Uint8Array.from(body)));
