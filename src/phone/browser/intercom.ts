import type { Zanthe } from "../phone.ts";
import { postOffer } from "./postOffer.ts";

type Intercom = Pick<Zanthe, "openIntercom" | "closeIntercom">;

const DONE = { code: "200", msg: "" };

/** A voice call: one connection takes the microphone to the media server, the other brings the vehicle's sound. */
export function createIntercom(): Intercom {
  let call: AbortController | undefined;

  return {
    async openIntercom(addresses, callback) {
      call?.abort();
      const own = new AbortController();
      call = own;
      const report = (result: object) => own.signal.aborted || callback(result);
      try {
        await connect(addresses, own.signal, (state) => {
          report({ type: "status", state });
          if (state === "stopped") own.abort();
        });
        report(DONE);
      } catch (failure) {
        report({ code: "-1", msg: (failure as Error).message });
        own.abort();
      }
    },
    closeIntercom(_options, callback) {
      call?.abort();
      callback(DONE);
    },
  };
}

async function connect(
  { pushUrl, playUrl }: { pushUrl: string; playUrl: string },
  signal: AbortSignal,
  tell: (state: "running" | "stopped") => void,
) {
  // Fails where the browser has no WebRTC: the microphone would stay on.
  new RTCPeerConnection().close();
  const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
  // Those made before it is allowed offer the server no TCP in Chromium.
  const [push, play] = [new RTCPeerConnection(), new RTCPeerConnection()];
  const speaker = new Audio();
  const end = () => {
    for (const track of microphone.getTracks()) track.stop();
    push.close();
    play.close();
    speaker.srcObject = null;
  };
  signal.addEventListener("abort", end);
  // The user may have allowed the microphone only after the call was given up.
  if (signal.aborted) end();
  signal.throwIfAborted();

  for (const track of microphone.getTracks()) push.addTransceiver(track, { direction: "sendrecv" });
  play.addTransceiver("audio", { direction: "recvonly" });
  speaker.autoplay = true;
  play.ontrack = ({ track }) => {
    speaker.srcObject = new MediaStream([track]);
  };
  const follow = () => {
    const states = [push.connectionState, play.connectionState];
    if (states.includes("failed")) tell("stopped");
    else if (states.every((state) => state === "connected")) tell("running");
  };
  push.onconnectionstatechange = follow;
  play.onconnectionstatechange = follow;
  const replies = await Promise.all([postOffer(push, pushUrl), postOffer(play, playUrl)]);
  if (replies.some(({ code }) => code !== 0)) throw new Error("The media server has refused the call");
}
