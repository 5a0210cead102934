import { DATA, FLV_ADDRESS } from "../../protocol/platform/mediaJson.ts";
import { mediaApi } from "../platform/mediaApi.ts";
import hostStyle from "./flvHost.css?inline";
import type { FlvPlayer } from "./flvPlayer.ts";

export interface FallbackOptions {
  /** With a vehicle and a channel, a page in a browser asks the platform for the live stream's FLV address. */
  isH5?: boolean;
  deviceId?: string;
  channel?: number;
  streamType?: number;
  /** The fallback shows a button for its sound. */
  audioControl?: boolean;
}

export interface Fallback {
  player: FlvPlayer;
  teardownFlv(): void;
}

export const loadFlvPlayer = () => import("./flvPlayer.ts");

let isPreloaded = false;

export function preloadFlvPlayer() {
  if (isPreloaded) return;
  isPreloaded = true;
  loadFlvPlayer()
    .then(({ preloadDecoder }) => preloadDecoder())
    .catch(() => {});
}

export async function resolveFlvUrl(playUrl: string, { isH5, deviceId, channel, streamType = 0 }: FallbackOptions) {
  if (isH5 && deviceId && channel) {
    const request = { deviceId, channels: [channel], dataType: DATA.video, streamType, playFormat: FLV_ADDRESS };
    const given = (await mediaApi.previewVideo(request))?.data?.data?.videos?.[0]?.playUrl;
    if (given) return given;
  }
  if (!URL.canParse(playUrl)) return undefined;
  const { protocol, host, searchParams } = new URL(playUrl);
  const [app, stream, sid] = ["app", "stream", "sid"].map((key) => searchParams.get(key));
  if (!stream) return undefined;
  const query = sid ? `?sid=${encodeURIComponent(sid)}` : "";
  return `${protocol === "https:" ? "wss:" : "ws:"}//${host}/${app || "rtp"}/${stream}.live.flv${query}`;
}

/** The style does the fitting, so the picture follows every change of its tile's size. */
function fitFlvContainer(container: HTMLElement) {
  const id = "flv-fit-style";
  if (!document.getElementById(id)) {
    document.head.append(Object.assign(document.createElement("style"), { id, textContent: hostStyle }));
  }
  container.dataset.flvFill = "1";
}

const teardowns = new WeakMap<Element, () => void>();

/** Puts a container in the place of a video element and starts a player in it. Throws when that can't be done. */
export function mountFallback(video: HTMLVideoElement, start: (container: HTMLElement) => FlvPlayer): Fallback {
  if (!video.parentElement) throw new Error("The video element has left its page");
  const flvContainer = document.createElement("div");
  flvContainer.dataset.flvHost = "1";
  fitFlvContainer(flvContainer);
  const player = start(flvContainer);
  video.after(flvContainer);
  video.style.display = "none";
  const teardownFlv = () => {
    if (!teardowns.delete(flvContainer)) return;
    player.destroy();
    flvContainer.remove();
    video.style.display = "";
  };
  teardowns.set(flvContainer, teardownFlv);
  return { player, teardownFlv };
}

/** Ends the fallbacks of earlier players of this element. */
export function removeLeftovers(video: HTMLVideoElement | null) {
  for (const sibling of [...(video?.parentElement?.children ?? [])]) teardowns.get(sibling)?.();
}
