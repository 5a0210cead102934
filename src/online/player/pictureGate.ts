/** The most pictures that may wait to be decoded. */
const BACKLOG = 12;
/** A decoder that has given nothing for this long holds nothing, whatever it was given. In ms. */
const IDLE = 500;

/** Says which pictures of a live stream to decode: a slow phone skips to a key frame instead of falling behind. */
export function createPictureGate() {
  let waiting = 0;
  let lastDecoded = Date.now();
  /** Pictures build on those before them, so after a gap only a key frame can be shown. */
  let awaitsKey = true;

  return {
    admits(isKey: boolean, isPaused: boolean): boolean {
      if (isKey && Date.now() - lastDecoded > IDLE) waiting = 0;
      awaitsKey = isPaused || waiting >= BACKLOG || (awaitsKey && !isKey);
      if (!awaitsKey) waiting++;
      return !awaitsKey;
    },
    decoded() {
      waiting = Math.max(0, waiting - 1);
      lastDecoded = Date.now();
    },
  };
}
