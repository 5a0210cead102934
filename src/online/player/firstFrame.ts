/**
 * Finds out whether a video element really shows a picture. Success comes from the element, by a
 * frame callback, an event or a regular look at its state, or from decoded frames in the
 * connection's statistics. Failure comes from a single timer, which those statistics can shorten
 * when they show H.265 or data that stays undecoded. All ways out pass through `end`, which
 * releases the timers and listeners.
 */
interface Watch {
  video: HTMLVideoElement;
  pc?: RTCPeerConnection;
  /** In ms, as is the grace time. */
  allowed: number;
  grace: number;
  /** Whether H.265, or data that doesn't decode, ends the wait early. */
  heedsEvidence: boolean;
  onShortened(): void;
  /** Ends the watch without a result. */
  signal: AbortSignal;
}

export class DecodeTimeout extends Error {
  readonly codec?: string;
  constructor(codec?: string) {
    super("Video decode timeout");
    this.codec = codec;
  }
}

const POLL = 200;

/** A stream can arrive and still show nothing. Resolves at its first picture, and rejects when none comes in time. */
export function waitFirstFrame({ video, pc, allowed, grace, heedsEvidence, onShortened, signal }: Watch) {
  return new Promise<void>((resolve, reject) => {
    let isOver = false;
    // Starting as true turns `shorten` off for callers that don't want evidence heeded.
    let isShortened = !heedsEvidence;
    // Keeps a slow `getStats` from being asked again by the next poll.
    let isReading = false;
    let codec: string | undefined;
    const since: { frames?: number; bytes?: number } = {};

    let timer = setTimeout(expire, allowed);
    const polling = setInterval(poll, POLL);
    const frameRequest = video.requestVideoFrameCallback?.(succeed);
    const events = ["loadeddata", "playing", "resize"];
    for (const event of events) video.addEventListener(event, check);
    signal.addEventListener("abort", end);
    // A picture may be there already, and its events won't come again. This has to stay below the
    // constants, since `end` reads them.
    check();

    function end() {
      isOver = true;
      clearTimeout(timer);
      clearInterval(polling);
      video.cancelVideoFrameCallback?.(frameRequest);
      for (const event of events) video.removeEventListener(event, check);
    }

    function succeed() {
      end();
      resolve();
    }

    function expire() {
      end();
      reject(new DecodeTimeout(codec));
    }

    function check() {
      // From 2 on, the element has data for the current position; the width stays 0 while there is
      // only sound.
      if (video.readyState >= 2 && video.videoWidth > 0) succeed();
    }

    function shorten() {
      if (isShortened) return;
      isShortened = true;
      clearTimeout(timer);
      // The grace time counts from now: with 8000 allowed and a grace of 2000, a sign after 1000
      // ms ends the wait at 3000.
      timer = setTimeout(expire, Math.min(grace, allowed));
      onShortened();
    }

    function hasLasted(sign: keyof typeof since, ms: number) {
      // The first call starts this sign's clock, and later ones measure from it.
      since[sign] ??= Date.now();
      return Date.now() - since[sign] >= ms;
    }

    async function poll() {
      check();
      if (isOver || isReading || !pc) return;
      isReading = true;
      const seen = await pc.getStats().then(readVideoStats, () => undefined);
      isReading = false;
      // The watch may have ended while the statistics were being read.
      if (isOver || !seen) return;
      if (seen.decoded > 0) return succeed();
      codec ??= seen.codec;
      // With a grace of 2000, whole frames may go undecoded for 2 s and mere bytes for 4 s, as
      // bytes alone are the weaker sign. Only then does the shortened wait begin.
      const isStuck =
        (seen.frames > 0 && hasLasted("frames", grace)) || (seen.bytes > 0 && hasLasted("bytes", 2 * grace));
      if (codec === "H265" || isStuck) shorten();
    }
  });
}

/** Of all video that a connection receives; nothing before any has come. */
export function readVideoStats(report: RTCStatsReport) {
  const inbound = [...report.values()].filter(({ type, kind }) => type === "inbound-rtp" && kind === "video");
  if (inbound.length === 0) return undefined;
  // A field that a record lacks counts as 0, which keeps the maximum from becoming NaN.
  const most = (field: string) => Math.max(...inbound.map((record) => record[field] ?? 0));
  const mimeType = report.get(inbound[0].codecId)?.mimeType ?? "";
  const isH264 = /H264|AVC/i.test(mimeType);
  return {
    frames: most("framesReceived"),
    decoded: most("framesDecoded"),
    bytes: most("bytesReceived") || most("packetsReceived"),
    codec: /H265|HEVC|HEV1|HVC1/i.test(mimeType) ? "H265" : isH264 ? "H264" : undefined,
  };
}
