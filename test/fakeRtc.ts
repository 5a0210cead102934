import { onTestFinished, vi } from "vitest";

/** WebRTC and a media server without a network, until the test ends. A stream arrives at once, a picture on request. */
export function fakeRtc() {
  const peers: FakePeer[] = [];
  const server = {
    /** What it answers to an offer; without a code it stays silent. */
    code: 0 as number | undefined,
    sendsStream: true,
    connects: true,
    /** The addresses of the offers. */
    offers: [] as string[],
    stats: new Map<string, object>(),
  };

  class FakePeer {
    isClosed = false;
    connectionState = "new";
    onconnectionstatechange?: () => void;
    ontrack?: (event: object) => void;
    constructor() {
      peers.push(this);
    }
    addTransceiver() {}
    getReceivers = () => [];
    getStats = async () => server.stats;
    createOffer = async () => ({ type: "offer", sdp: "v=0" });
    async setLocalDescription() {}
    async setRemoteDescription() {
      if (this.isClosed) return;
      const streams = [new MediaStream()];
      if (server.sendsStream)
        for (const kind of ["video", "audio"]) this.ontrack?.({ track: { kind, stop() {} }, streams });
      if (server.connects) this.become("connected");
    }
    become(state: string) {
      this.connectionState = state;
      this.onconnectionstatechange?.();
    }
    close() {
      this.isClosed = true;
    }
  }

  vi.stubGlobal("RTCPeerConnection", FakePeer);
  vi.stubGlobal("fetch", async (url: string, request?: RequestInit) => {
    if (request?.body !== "v=0") throw new Error("No network");
    server.offers.push(url);
    if (server.code === undefined) await new Promise(() => {});
    return { ok: true, json: async () => ({ code: server.code, sdp: "v=0" }) };
  });
  Object.assign(MediaStream.prototype, { getTracks: () => [] });
  onTestFinished(() => void vi.unstubAllGlobals());

  return {
    server,
    openPeers: () => peers.filter(({ isClosed }) => !isClosed).length,
    /** The network drops the newest connection. */
    lose: () => peers.at(-1)?.become("failed"),
    /** Lets every video element that has a stream show a picture of this size. */
    showPictures(videoWidth = 1920, videoHeight = 1080) {
      for (const video of document.querySelectorAll("video")) {
        if (!video.srcObject) continue;
        for (const [name, value] of Object.entries({ readyState: 4, videoWidth, videoHeight })) {
          Object.defineProperty(video, name, { value, configurable: true });
        }
        video.dispatchEvent(new Event("loadeddata"));
      }
    },
  };
}
