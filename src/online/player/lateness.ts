import type { FlvPacket } from "../../protocol/platform/flv.ts";

/** How much later than the promptest one pictures may come, and for how long. In ms. */
const LATE = 3000;
const LASTING = 3000;
/** Who comes so much closer meanwhile is catching up, and gets the time for it. In ms. */
const CLOSER = 500;
/** A new connection that has skipped less was in vain. Each one in a row doubles the time to the next, up to a minute. */
const LEAST = 1000;
const LONGEST = 60_000;

/**
 * Tells by the times of a live stream's pictures when a new connection would show newer ones: they come late, and the
 * page doesn't catch up. Clocks stand still and jump, so only their steps forward count.
 */
export function createLateness() {
  let last: { time: number; came: number } | undefined;
  let lastKey: Uint8Array | undefined;
  let isNew = true;
  let late = 0;
  let lateSince: { came: number; late: number } | undefined;
  let inVain = 0;

  return {
    /** Of each picture, when it comes. */
    isBehind({ time, isKey, data }: Pick<FlvPacket, "time" | "isKey" | "data">) {
      const came = performance.now();
      const skipped = last ? time - last.time - (came - last.came) : 0;
      if (isNew) {
        late = 0;
        // The vehicle's own line is slow, or its clock. The times of a server that counts from 0 for each connection can't
        // tell that, but a key frame that has come before does.
        const isHere = data.length === lastKey?.length && data.every((byte, place) => byte === lastKey?.[place]);
        inVain = isHere || (last && skipped < LEAST && time > LEAST) ? inVain + 1 : 0;
      } else if (last && time > last.time) {
        late = Math.max(0, late - skipped);
      }
      last = { time, came };
      if (isKey) lastKey = data;
      isNew = false;
      if (late < LATE) lateSince = undefined;
      else if (!lateSince || late < lateSince.late - CLOSER) lateSince = { came, late };
      return came - (lateSince?.came ?? came) > Math.min(LASTING * 2 ** inVain, LONGEST);
    },
    /** The next picture comes by a new connection. */
    restart() {
      isNew = true;
    },
  };
}
