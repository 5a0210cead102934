/** A picture that hasn't changed for so many looks, one a second, has stopped. */
const LOOKS = 10;

interface Flow {
  /** How many pictures there have been so far; undefined when that can't be told. */
  count(): Promise<number | undefined>;
  /** The pictures have stopped coming, which is told every ten looks, or come again. */
  onFlow(isFlowing: boolean): void;
  signal: AbortSignal;
}

/** Watches a live picture that has begun. In the background, where a web view may stand still, it doesn't look. */
export function watchFlow({ count, onFlow, signal }: Flow) {
  let former: number | undefined;
  let stillLooks = 0;

  async function look() {
    if (document.hidden) return;
    const pictures = await count();
    if (signal.aborted || pictures === undefined) return;
    if (pictures === former) {
      if (++stillLooks % LOOKS === 0) onFlow(false);
      return;
    }
    if (stillLooks >= LOOKS) onFlow(true);
    stillLooks = 0;
    former = pictures;
  }
  const timer = setInterval(look, 1000);
  signal.addEventListener("abort", () => clearInterval(timer));
}
