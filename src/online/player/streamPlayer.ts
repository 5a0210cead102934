import { MediaRtcClient } from "./endpoint.ts";
import {
  type Fallback,
  type FallbackOptions,
  loadFlvPlayer,
  mountFallback,
  preloadFlvPlayer,
  removeLeftovers,
  resolveFlvUrl,
} from "./fallback.ts";
import { DecodeTimeout, readVideoStats, waitFirstFrame } from "./firstFrame.ts";
import { h265Knowledge, noteH265, probeH265Decode } from "./h265Probe.ts";
import { watchFlow } from "./pictureFlow.ts";

export interface StartOptions extends FallbackOptions {
  /** In ms, as is the grace time. */
  firstFrameTimeout?: number;
  h265GraceTimeout?: number;
  enableFlvFallback?: boolean;
  /** Where a live picture of the fallback comes ever later, it goes on with the newest ones; a recording misses none. */
  isLive?: boolean;
  /** For a live picture: told when one that has been reported as playing stands still, and when it moves again. */
  onFlow?(isFlowing: boolean): void;
}

/** Told once: 1 when the channel plays, 0 when it has failed. */
export type OnState = (state: 0 | 1, channel: number | undefined) => void;
export type PlayerHandle = ReturnType<typeof start>;

/** The modes of `playFormat`. */
export const MODE = { video: 2, listen: 3, push: 4 } as const;

const { Endpoint, Events } = MediaRtcClient;
const FAILURES = [
  Events.WEBRTC_ICE_CANDIDATE_ERROR,
  Events.WEBRTC_OFFER_ANWSER_EXCHANGE_FAILED,
  Events.CAPTURE_STREAM_FAILED,
  Events.WEBRTC_ON_DATA_CHANNEL_ERR,
  Events.WEBRTC_ON_DATA_CHANNEL_CLOSE,
];

/** The steps of each element's latest player, for a look in the console. */
const __webrtcTrace: Record<string, string[]> = {};
Object.assign(globalThis, { __webrtcTrace });
probeH265Decode();

/** Plays an address in the video element of that id over WebRTC and, if that shows nothing, over FLV. */
function start(id: string, playUrl: string, onState: OnState | undefined, isPush: boolean, options: StartOptions = {}) {
  const video = document.getElementById(id) as HTMLVideoElement | null;
  removeLeftovers(video);
  const { state, isFresh, heedsEvidence } = h265Knowledge();
  const { firstFrameTimeout: budget = state === "supported" ? 4000 : 3000, h265GraceTimeout: grace = 1000 } = options;
  const mayFallBack = !isPush && options.enableFlvFallback !== false;
  if (mayFallBack) preloadFlvPlayer();

  const began = Date.now();
  const lines: string[] = [];
  const trace = (step: string) => lines.push(`[webrtc:${id}] ${step} +${Date.now() - began}ms`);
  __webrtcTrace[id] = lines;
  trace("negotiation started");
  if (!isFresh) probeH265Decode();
  trace(`probe ${state}, evidence rules ${heedsEvidence ? "on" : "off"}`);

  const closing = new AbortController();
  const { signal } = closing;
  let isReported = false;
  let isWatching = false;
  let isFallingBack = false;
  let fallback: Fallback | undefined;

  const endpoint = new Endpoint({
    element: video,
    sdpUrl: playUrl,
    debug: true,
    useCamera: !isPush,
    videoEnable: !isPush,
    recvOnly: !isPush,
    resolution: { w: 1280, h: 720 },
  });
  const fail = () => isFallingBack || lose();
  for (const event of FAILURES) endpoint.on(event, fail);
  endpoint.on(Events.WEBRTC_NOT_SUPPORT, () => (mayFallBack ? startFlvFallback() : fail()));
  endpoint.on(Events.WEBRTC_ON_CONNECTION_STATE_CHANGE, (connection) => {
    if (!mayFallBack || (connection !== "failed" && connection !== "closed")) return;
    // A browser that sees no way to the server says so at once.
    if (isReported) fail();
    else startFlvFallback();
  });
  endpoint.on(Events.WEBRTC_ON_REMOTE_STREAMS, takeStream);
  const connectTimer = mayFallBack ? setTimeout(giveUpConnecting, budget) : undefined;

  function report(result: 0 | 1) {
    if (isReported || signal.aborted) return;
    isReported = true;
    const channel = /play(\d+)/.exec(id)?.[1];
    onState?.(result, channel ? Number(channel) : undefined);
    if (result === 1 && options.onFlow) watchFlow({ count: countPictures, onFlow: options.onFlow, signal });
  }

  /** Before its first picture a stream has failed; after it, it has ended. */
  function lose() {
    if (isReported && !signal.aborted) options.onFlow?.(false);
    else report(0);
  }

  async function countPictures() {
    if (fallback) return fallback.player.pictures();
    const stats = await endpoint.pc?.getStats().catch(() => undefined);
    return stats && readVideoStats(stats)?.decoded;
  }

  function giveUpConnecting() {
    if (isReported || isFallingBack) return;
    trace("no remote stream in time");
    startFlvFallback();
  }

  async function takeStream() {
    if (signal.aborted) return;
    clearTimeout(connectTimer);
    trace("remote stream received");
    if (!mayFallBack) return report(1);
    if (isWatching) return;
    isWatching = true;
    if (!video) return report(0);
    try {
      const allowed = Math.max(budget - (Date.now() - began), grace);
      const onShortened = preloadFlvPlayer;
      await waitFirstFrame({ video, pc: endpoint.pc, allowed, grace, heedsEvidence, onShortened, signal });
    } catch (failure) {
      if (isFallingBack) return;
      trace("first frame failed, falling back");
      return failure instanceof DecodeTimeout ? startFlvFallback() : report(0);
    }
    if (isFallingBack) return;
    trace("first frame shown");
    noteH265("supported");
    report(1);
  }

  async function startFlvFallback() {
    if (isFallingBack || signal.aborted) return;
    isFallingBack = true;
    trace("fallback entered");
    endpoint.close();
    try {
      const url = await resolveFlvUrl(playUrl, options);
      if (!url || !video || signal.aborted) return report(0);
      const { playFlv } = await loadFlvPlayer();
      if (signal.aborted) return;
      const onPlay = () => {
        trace("fallback playing");
        report(1);
      };
      const { audioControl: hasAudioButton, isLive } = options;
      const settings = { url, hasAudioButton, isLive, onPlay, onError: lose };
      fallback = mountFallback(video, (container) => playFlv(container, settings));
    } catch {
      report(0);
    }
  }

  return {
    endpoint,
    closeDataChannel: () => endpoint.closeDataChannel(),
    close() {
      closing.abort();
      clearTimeout(connectTimer);
      fallback?.teardownFlv();
      fallback = undefined;
      endpoint.close();
    },
    // These act on the fallback only: a WebRTC picture is driven through its video element.
    isFlvPlayback: () => fallback !== undefined,
    play: () => fallback?.player.setPaused(false),
    pause: () => fallback?.player.setPaused(true),
    setMuted: (flag: boolean) => fallback?.player.setMuted(flag),
  };
}

export function closePlayer(handle: PlayerHandle | undefined) {
  handle?.closeDataChannel();
  handle?.close();
}

export const createRtcPlayer = () => ({ start, close: closePlayer, stop: (handle: PlayerHandle) => handle.close() });

/** The way to start and close players in one of the modes; any other mode plays nothing. */
export function playFormat(mode: number) {
  return {
    videoPlay(id: string, playUrl: string, onState?: OnState, options?: StartOptions): PlayerHandle | undefined {
      const player = createRtcPlayer();
      if (mode === MODE.video) return player.start(id, playUrl, onState, false, options);
      if (mode === MODE.listen) return player.start(id, playUrl, onState, false, { enableFlvFallback: false });
      if (mode === MODE.push) return player.start(id, playUrl, onState, true);
    },
    closePlay(entries: readonly { player?: PlayerHandle }[]) {
      if (mode === MODE.video) for (const { player } of entries) closePlayer(player);
    },
  };
}

/** Lets go of the picture or the sound that an element still holds. */
export function emptyVideo(video: HTMLMediaElement | null) {
  if (!video) return;
  video.pause();
  video.srcObject = null;
  video.removeAttribute("src");
  video.load();
}
