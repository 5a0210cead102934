/**
 * Finds out whether the browser decodes H.265 and keeps the result in module variables, a yes also
 * in the session storage. A probe first looks for a stored yes, then asks the media capabilities,
 * and turns to the video element only when none of these questions was answered. Callers at the
 * same time share one promise. A result may also be noted from outside through `noteH265`, and the
 * latest one counts.
 */
type State = "unknown" | "supported" | "unsupported";

const KEY = "h265.decodeProbe:v2";
/** A result counts as new for this long, in ms. */
const FRESH = 1500;
const QUESTIONS = [
  ["webrtc", "video/H265"],
  ["webrtc", "video/HEVC"],
  ["file", "video/H265"],
] as const;

let h265State: State = "unknown";
let probeTime = 0;
let probe: Promise<void> | undefined;

/** What the page knows about H.265 now. While there is doubt, a stream's statistics may end its wait early. */
export function h265Knowledge() {
  const isFresh = Date.now() - probeTime < FRESH;
  const heedsEvidence = h265State === "unknown" || (h265State === "unsupported" && !isFresh);
  return { state: h265State, isFresh, heedsEvidence };
}

export function noteH265(result: State) {
  h265State = result;
  probeTime = Date.now();
  Object.assign(globalThis, { __h265Probe: result });
  try {
    if (result === "supported") sessionStorage.setItem(KEY, JSON.stringify({ ua: navigator.userAgent, result }));
  } catch {
    // The next page probes again.
  }
}

export async function probeH265Decode(): Promise<void> {
  if (probe || h265State === "supported") return probe;
  if (isRemembered()) return noteH265("supported");
  probe = ask()
    .then(noteH265, () => {})
    .finally(() => {
      // Lets a later call ask again after "unknown" or "unsupported"; after "supported" none is
      // asked.
      probe = undefined;
    });
  return probe;
}

function isRemembered(): boolean {
  try {
    const { ua, result } = JSON.parse(sessionStorage.getItem(KEY) ?? "");
    // A record counts only for the user agent that wrote it.
    return ua === navigator.userAgent && result === "supported";
  } catch {
    return false;
  }
}

async function ask(): Promise<State> {
  let isDenied = false;
  for (const [type, contentType] of QUESTIONS) {
    const video = { contentType, width: 1280, height: 720, bitrate: 2_000_000, framerate: 25 };
    const answer = await navigator.mediaCapabilities?.decodingInfo({ type, video }).catch(() => undefined);
    if (answer?.supported) return "supported";
    // A question that failed is no denial, so one real no is enough, and three failures leave it
    // open.
    isDenied ||= answer !== undefined;
  }
  if (isDenied) return "unsupported";
  const element = document.createElement("video");
  const plays = (type: string) => element.canPlayType(`${type}; codecs="hev1.1.6.L93.90"`);
  // `canPlayType` answers with a word or an empty string; an empty one proves nothing, hence
  // "unknown".
  return ["video/hevc", "video/mp4"].some(plays) ? "supported" : "unknown";
}
