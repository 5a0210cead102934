import { readUnit, unitStarts } from "../../protocol/recorder/nalUnits.ts";
import { H265 } from "../../protocol/recorder/transfer.ts";

/** How old a packet may be when its turn comes, in ms. */
const LATE = 1500;
/** How long the decoder may catch up with what came at once or has waited, in ms. */
const CATCH_UP = 1000;
/** After this time a short grey picture is better than none, in ms. */
const LONGEST_GAP = 10_000;

interface Packet {
  d: Uint8Array;
  type: number;
  ch: number;
  /** By `Date.now()`; a packet without it is never left out. */
  cameAt?: number;
}

/**
 * Tells whether a packet goes to the decoder, before which all of them wait in line. Where the computer is slower than
 * the cameras, a slot's packets are left out up to the next picture that a decoder can start with, or what is shown
 * would grow older for as long as somebody looks.
 */
export function createLateGate() {
  /** Since when each slot's packets come late, and since when they are left out. */
  const lateSince = new Map<number, number>();
  const gapSince = new Map<number, number>();

  return ({ d, type, ch, cameAt }: Packet): boolean => {
    const now = Date.now();
    const isLate = cameAt !== undefined && now - cameAt > LATE;
    if (!isLate) lateSince.delete(ch);
    else if (!lateSince.has(ch)) lateSince.set(ch, now);

    if (now - (lateSince.get(ch) ?? now) > CATCH_UP && !gapSince.has(ch)) gapSince.set(ch, now);
    const gap = gapSince.get(ch);
    if (gap === undefined) return true;
    const units = Array.from(unitStarts(d), (start) => readUnit(d.subarray(start, start + 3), type === H265));
    // Parameter sets may come apart from the picture that needs them.
    if (!units.some(({ isSlice }) => isSlice)) return true;
    if (isLate || !(units.some(({ isEntry }) => isEntry) || now - gap > LONGEST_GAP)) return false;
    return gapSince.delete(ch);
  };
}
