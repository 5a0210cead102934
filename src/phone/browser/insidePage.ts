import type { InsidePage } from "../phone.ts";

declare global {
  interface HTMLIFrameElement {
    startAddress?: string;
  }
}

export interface FrameMessage {
  posted?: object;
  back?: true;
  /** A file of the page can't be had. */
  failed?: true;
}

/** Outside a frame nobody listens. */
function post(message: FrameMessage) {
  if (window.parent !== window) window.parent.postMessage(JSON.parse(JSON.stringify(message)), location.origin);
}

/** The shell, as an embedded web application reaches it. */
export const insidePage: InsidePage = {
  postMessage: ({ data }) => post({ posted: data }),
  navigateBack: () => post({ back: true }),
  fillWindow: (fills) => window.frameElement?.toggleAttribute("data-fills-window", fills),
};

/** The shell sees by it that this page's files have come, and hears of one that doesn't come later. */
export function installFileWatch() {
  globalThis.frameElement?.toggleAttribute("data-started", true);
  window.addEventListener("vite:preloadError", () => post({ failed: true }));
}

/** The address with which this page was opened, `password` and `sessionId` included, which `location` may lack. */
export function startAddress(): string {
  const given = (globalThis.frameElement as HTMLIFrameElement | null)?.startAddress;
  return given ? location.origin + given : (globalThis.location?.href ?? "");
}
