import type { InsidePage } from "../phone.ts";

declare global {
  interface HTMLIFrameElement {
    startAddress?: string;
  }
}

export interface FrameMessage {
  posted?: object;
  back?: true;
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

/** The address with which this page was opened, `password` and `sessionId` included, which `location` may lack. */
export function startAddress(): string {
  const given = (globalThis.frameElement as HTMLIFrameElement | null)?.startAddress;
  return given ? location.origin + given : (globalThis.location?.href ?? "");
}
