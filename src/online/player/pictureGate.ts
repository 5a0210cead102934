import type { FlvPacket } from "../../protocol/platform/flv.ts";

/** How many pictures the decoder gets ahead: those that wait here can still be left out. */
export const AHEAD = 6;
/** The most that wait here, as while the decoder starts. */
const MOST = 250;
/** In ms. */
const PATIENCE = 1000;
/** Where a key frame comes: to go on with it costs least. In ms. */
const KEY_PATIENCE = 300;
/** How long the decoder may catch up with what came at once, at the start and after a stall of the line. In ms. */
const CATCH_UP = 4000;

/** Hands a stream's pictures to the decoder: a slow phone skips to a key frame instead of falling behind. */
export function createPictureGate(decode: (picture: FlvPacket) => void) {
  let waiting: { picture: FlvPacket; since: number }[] = [];
  let inDecoder = 0;
  /** When the decoder last got or gave a picture. */
  let lastActive = 0;
  let lastCame = 0;
  /** When none waited here: after a stall a quick decoder is soon there again, a slow one never. */
  let lastEmpty = 0;
  let wasPaused = false;
  let hasBegun = false;
  /** More than `AHEAD` only before it has begun: what it got before a newer key frame is still in it then. */
  let most = AHEAD;
  let catchesUpUntil = Number.POSITIVE_INFINITY;
  /** Pictures build on those before them, so after a gap only a key frame can be shown. */
  let awaitsKey = true;

  function feed() {
    if (wasPaused) return;
    for (const { picture } of waiting.splice(0, Math.max(0, most - inDecoder))) {
      inDecoder++;
      lastActive = Date.now();
      decode(picture);
    }
    if (waiting.length === 0) lastEmpty = Date.now();
  }

  return {
    /** What has come since the last key frame is kept during a pause. */
    take(picture: FlvPacket, isPaused: boolean) {
      const now = Date.now();
      // Where some still wait after a silence, it was no stall of the line: the page itself is slow.
      const wasStalled = now - lastCame > PATIENCE && waiting.length === 0;
      if (hasBegun && (wasPaused || wasStalled)) catchesUpUntil = now + CATCH_UP;
      wasPaused = isPaused;
      lastCame = now;
      // Before the first picture is shown, and during a pause, nothing is lost by going on at the newest key frame.
      const isNewStart = picture.isKey && (isPaused || !hasBegun);
      // After such a silence the decoder holds nothing, whatever it was given.
      const isIdle = now - lastActive > PATIENCE;
      if (isIdle && hasBegun) inDecoder = 0;
      if (isNewStart || (isIdle && !hasBegun)) most = inDecoder + AHEAD;

      const wait = now - (waiting[0]?.since ?? now);
      const isKeyDue = picture.isKey && wait > KEY_PATIENCE && now - lastEmpty > 2 * PATIENCE;
      const isLate = !isIdle && now > catchesUpUntil && (wait > PATIENCE || isKeyDue);
      if (isNewStart || isLate || waiting.length >= MOST) {
        waiting = [];
        awaitsKey = true;
      }
      awaitsKey &&= !picture.isKey;
      if (!awaitsKey) waiting.push({ picture, since: now });
      feed();
    },
    /** What comes next belongs to another connection. */
    restart() {
      waiting = [];
      awaitsKey = true;
    },
    decoded() {
      lastActive = Date.now();
      if (!hasBegun) catchesUpUntil = lastActive + CATCH_UP;
      hasBegun = true;
      most = AHEAD;
      inDecoder = Math.max(0, inDecoder - 1);
      feed();
    },
  };
}
