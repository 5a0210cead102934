/** The most pictures that may wait while the decoder starts. */
const START_BACKLOG = 250;
/** From then on a phone is slow when so many wait, and the oldest of them for longer than `PATIENCE`. */
const BACKLOG = 12;
/** In ms. */
const PATIENCE = 1000;

/** Says which pictures of a live stream to decode: a slow phone skips to a key frame instead of falling behind. */
export function createPictureGate() {
  /** Since when each picture waits that the decoder was given. */
  let waiting: number[] = [];
  let hasBegun = false;
  /** When the decoder last got or gave a picture. */
  let lastActive = 0;
  /** Pictures build on those before them, so after a gap only a key frame can be shown. */
  let awaitsKey = true;

  return {
    admits(isKey: boolean, isPaused: boolean): boolean {
      const now = Date.now();
      // After such a silence the decoder holds nothing, whatever it was given.
      if (hasBegun && now - lastActive > PATIENCE) waiting = [];
      const [oldest = now] = waiting;
      const isSlow = waiting.length >= BACKLOG && now - oldest > PATIENCE;
      awaitsKey = isPaused || (hasBegun ? isSlow : waiting.length >= START_BACKLOG) || (awaitsKey && !isKey);
      if (!awaitsKey) {
        waiting.push(now);
        lastActive = now;
      }
      return !awaitsKey;
    },
    decoded() {
      lastActive = Date.now();
      // What came while the decoder started says nothing about the phone.
      if (!hasBegun) waiting.fill(lastActive);
      hasBegun = true;
      waiting.shift();
    },
  };
}
