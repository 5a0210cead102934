import { readUnit, unitStarts } from "../../protocol/recorder/nalUnits.ts";
import { H265 } from "../../protocol/recorder/transfer.ts";

/** How old a packet may be when its turn comes, in ms. */
const LATE = 1500;
/** How long the decoder may catch up with what came at once or has waited, in ms. */
const CATCH_UP = 1000;
/** After this time a short grey picture is better than none, and a moment of late ones than key frames alone. In ms. */
const LONGEST_GAP = 10_000;

interface Packet {
  d: Uint8Array;
  type: number;
  ch: number;
  /** By `Date.now()`; a packet without it is never left out. */
  cameAt?: number;
}

interface Slot {
  /** Since when its packets come late, and how old one was then. */
  late?: { since: number; age: number };
  /** Since when pictures are left out, and when a key frame last had its turn. */
  gap?: { since: number; keyAt: number };
}

/**
 * Tells whether a packet goes to the decoder, before which all of them wait in line. Where the computer is slower than
 * the cameras, a slot's packets are left out up to the next picture that a decoder can start with, or what is shown
 * would grow older for as long as somebody looks.
 */
export function createLateGate() {
  const slots = new Map<number, Slot>();

  return ({ d, type, ch, cameAt }: Packet): boolean => {
    const now = Date.now();
    const age = now - (cameAt ?? now);
    const slot = slots.get(ch) ?? {};
    slots.set(ch, slot);

    if (age <= LATE) slot.late = undefined;
    else if (!slot.late) slot.late = { since: now, age };
    else if (now - slot.late.since > CATCH_UP) {
      const catchesUp = age < slot.late.age - CATCH_UP / 2;
      if (catchesUp) slot.late = { since: now, age };
      else slot.gap ??= { since: now, keyAt: now };
    }
    const { gap } = slot;
    if (!gap) return true;

    const units = Array.from(unitStarts(d), (start) => readUnit(d.subarray(start, start + 3), type === H265));
    // Parameter sets may come apart from the picture that needs them.
    if (!units.some(({ isSlice }) => isSlice)) return true;
    const canStart = units.some(({ isEntry }) => isEntry);
    const isOver = canStart ? !slot.late || now - gap.since > LONGEST_GAP : !slot.late && now - gap.keyAt > LONGEST_GAP;
    if (canStart) gap.keyAt = now;
    if (isOver) {
      slot.gap = undefined;
      // Those after a late one have a moment before the next gap.
      if (slot.late) slot.late = { since: now, age };
    }
    // Where cameras share a decoder, the key frames of one may always come late: without them it would stand still.
    return isOver || canStart;
  };
}
