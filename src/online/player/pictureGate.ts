import type { FlvPacket } from "../../protocol/platform/flv.ts";

/** The most pictures that the decoder gets while it starts. */
const AT_START = 250;
/** From then on it gets so many ahead: those that wait here can still be left out. */
const AHEAD = 6;
/** In ms. */
const PATIENCE = 1000;

/** Hands a live stream's pictures to the decoder: a slow phone skips to a key frame instead of falling behind. */
export function createPictureGate(decode: (picture: FlvPacket) => void) {
  let waiting: { picture: FlvPacket; since: number }[] = [];
  let inDecoder = 0;
  let hasBegun = false;
  /** When the decoder last got or gave a picture. */
  let lastActive = 0;
  /** Pictures build on those before them, so after a gap only a key frame can be shown. */
  let awaitsKey = true;

  function feed() {
    for (const { picture } of waiting.splice(0, Math.max(0, (hasBegun ? AHEAD : AT_START) - inDecoder))) {
      inDecoder++;
      lastActive = Date.now();
      decode(picture);
    }
  }

  return {
    take(picture: FlvPacket, isPaused: boolean) {
      const now = Date.now();
      const since = waiting[0]?.since ?? now;
      // After such a silence the decoder holds nothing, whatever it was given.
      const isIdle = hasBegun && now - lastActive > PATIENCE;
      if (isIdle) inDecoder = 0;
      if (isPaused || (!isIdle && now - since > PATIENCE)) {
        waiting = [];
        awaitsKey = true;
      }
      awaitsKey &&= isPaused || !picture.isKey;
      if (!awaitsKey) waiting.push({ picture, since: now });
      feed();
    },
    decoded() {
      hasBegun = true;
      lastActive = Date.now();
      inDecoder = Math.max(0, inDecoder - 1);
      feed();
    },
  };
}
