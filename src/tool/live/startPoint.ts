import { isStartType, unitStarts, unitType } from "../../protocol/recorder/nalUnits.ts";
import { H264, H265 } from "../../protocol/recorder/transfer.ts";
import type { LiveSlot } from "./channels.ts";

/** After this time a short grey picture is better than none. */
const IF_WAIT_TIMEOUT = 3000;

/** What the NAL units of an Annex-B frame hold. The host's frame kind can't tell: for H.265 it is often unknown. */
export function scanFrameNals(bytes: Uint8Array, isH265: boolean) {
  const flags = { found: false, canStart: false, hasSlice: false, hasParamSet: false };
  for (const start of unitStarts(bytes)) {
    if (start === bytes.length) break;
    const type = unitType(bytes.subarray(start), isH265);
    flags.found = true;
    flags.canStart ||= isStartType(type, isH265);
    flags.hasParamSet ||= isH265 ? type >= 32 && type <= 34 : type === 7 || type === 8;
    flags.hasSlice ||= isH265 ? type < 16 : type >= 1 && type <= 4;
  }
  return flags;
}

/**
 * Whether a frame goes to the decoder of a window that waits for a start point; the wait may end with it. Parameter
 * sets pass, so that the decoder has the newest when the start point comes.
 */
export function passesWait(
  slot: LiveSlot,
  bytes: Uint8Array,
  type: number,
  frameKind: number | undefined,
  now: number,
) {
  const nals = type === H264 || type === H265 ? scanFrameNals(bytes, type === H265) : undefined;
  const canStart = nals?.found ? nals.canStart : [0, -1].includes(Number(frameKind ?? -1));
  slot.waitIFrameSince ||= now;
  if (!canStart && now - slot.waitIFrameSince < IF_WAIT_TIMEOUT) return Boolean(nals?.hasParamSet && !nals.hasSlice);
  Object.assign(slot, { waitingIFrame: false, waitIFrameSince: 0, loading: false });
  return true;
}
