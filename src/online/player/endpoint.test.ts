// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { fakeRtc } from "../../../test/fakeRtc.ts";
import { MediaRtcClient } from "./endpoint.ts";

const { Endpoint, Events } = MediaRtcClient;

/** A microphone, and a camera that knows VGA only. Gives the tracks that they have handed out. */
function fakeDevices() {
  // Collects the tracks of all requests, so a probe that left its camera on would still show up at
  // the end.
  const given: { kind: string; stop: () => void }[] = [];
  async function getUserMedia(wanted: { audio: unknown; video: { width?: { exact: number }; height?: object } }) {
    // Only the height is compared, which is enough since VGA alone has 480 in the table: 640 by
    // 480 passes, 352 by 288 throws. A request without a width always passes.
    if (wanted.video?.width && JSON.stringify(wanted.video.height) !== '{"exact":480}') throw new Error("Too much");
    const tracks = (["audio", "video"] as const).flatMap((kind) => (wanted[kind] ? [{ kind, stop: vi.fn() }] : []));
    given.push(...tracks);
    // The filter runs at each call, so it sees what `addTrack` and `removeTrack` have changed
    // since.
    const of = (wish: string) => () => tracks.filter(({ kind }) => kind === wish);
    return {
      getTracks: () => tracks,
      getAudioTracks: of("audio"),
      getVideoTracks: of("video"),
      addTrack: (track: never) => tracks.push(track),
      removeTrack: (track: never) => tracks.splice(tracks.indexOf(track), 1),
    };
  }
  vi.stubGlobal("navigator", { userAgent: "", mediaDevices: { getUserMedia } });
  // A track counts as running until its `stop` has been called.
  return () => given.filter(({ stop }) => vi.mocked(stop).mock.calls.length === 0).map(({ kind }) => kind);
}

test("the camera's sizes are found, and no probe leaves it on", async () => {
  fakeRtc();
  const running = fakeDevices();
  expect(await MediaRtcClient.GetSupportCameraResolutions()).toEqual([{ label: "VGA", width: 640, height: 480 }]);
  await expect(MediaRtcClient.isSupportResolution(1280, 720)).rejects.toThrow("Too much");
  expect(running()).toEqual([]);
});

test("a sender switches its devices and talks on its data channel; closing it lets go of all", async () => {
  const { server, openPeers } = fakeRtc();
  const running = fakeDevices();
  const senders: { track: object }[] = [];
  const channel = { send: vi.fn(), close: vi.fn(), onmessage(_: string) {} };
  Object.assign(RTCPeerConnection.prototype, {
    createDataChannel: () => channel,
    getSenders: () => senders,
    addTransceiver(track: object) {
      // The sender keeps one identity and only its track changes, as in a browser, so the test can
      // compare the track before and after.
      const sender = { track, replaceTrack: async (next: object) => Object.assign(sender, { track: next }) };
      senders.push(sender);
    },
  });
  const element = document.createElement("video");
  const endpoint = new Endpoint({ sdpUrl: "http://m/push", videoEnable: false, usedatachannel: true, element });
  const heard = vi.fn();
  endpoint.on(Events.WEBRTC_ON_DATA_CHANNEL_MSG, heard);
  // Listening after the constructor is early enough, because the capture and the exchange both
  // wait before they report. Once this event has come, the offer is out and the sender exists.
  await new Promise((resolve) => endpoint.on(Events.WEBRTC_ON_REMOTE_STREAMS, resolve));
  expect(server.offers).toEqual(["http://m/push?hevc=0"]);

  const former = senders[0]?.track;
  await endpoint.switcAudio(true, "headset");
  // No video is sent, so there is no sender to switch. The camera has been opened by then and must
  // be stopped again.
  await expect(endpoint.switchVideo(true)).rejects.toBe("video not exist or deviceid not vaild");
  expect(senders[0]?.track).not.toBe(former);
  // One microphone is left: the former one was stopped by the switch, and the camera by the
  // refusal.
  expect(running()).toEqual(["audio"]);

  endpoint.sendMsg("hello");
  // The endpoint has put its own handler here; it passes on whatever it gets, so a bare string can
  // stand for the event.
  channel.onmessage("answer");
  endpoint.close();
  // The second call must change nothing: the channel's `close` is still counted once below.
  endpoint.close();
  expect([channel.send.mock.calls, heard.mock.calls]).toEqual([[["hello"]], [["answer"]]]);
  expect([running(), openPeers(), channel.close.mock.calls.length]).toEqual([[], 0, 1]);
});
