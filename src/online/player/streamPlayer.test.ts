// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { fakeRtc } from "../../../test/fakeRtc.ts";
import { mediaApi } from "../platform/mediaApi.ts";
import { preloadFlvPlayer, resolveFlvUrl } from "./fallback.ts";
import { noteH265 } from "./h265Probe.ts";
import { hevcUtil } from "./hevcUtil.ts";
import { MODE, playFormat, type StartOptions } from "./streamPlayer.ts";

/**
 * Vitest moves `vi.mock` above the imports, so the function that its factory uses must be hoisted
 * too. The fake plays nothing: tests call the `onPlay` and `onError` they find in its recorded
 * options.
 */
const { playFlv } = vi.hoisted(() => ({
  playFlv: vi.fn((_: HTMLElement, _options: { url: string; onPlay(): void; onError(): void }) => ({
    destroy: vi.fn(),
  })),
}));
vi.mock("./flvPlayer.ts", () => ({ playFlv, preloadDecoder() {} }));

/**
 * The slash in `sid` shows whether the query is encoded again on its way into the FLV address.
 */
const ADDRESS = "https://media.test:8443/webrtc?app=live&stream=abc&sid=a/b";

/**
 * The fallback's player comes through a dynamic import, which advancing the fake clock alone
 * doesn't wait for.
 */
async function pass(ms = 0) {
  await vi.advanceTimersByTimeAsync(ms);
  await vi.dynamicImportSettled();
}

function start(
  mode: number = MODE.video,
  options?: StartOptions,
  h265: "unknown" | "supported" = "unknown",
  hasRtc = true,
) {
  vi.useFakeTimers();
  playFlv.mockClear();
  // This must come before the player starts, which reads the H.265 knowledge once and derives its
  // time limit from it: 4000 ms if supported, else 3000.
  noteH265(h265);
  document.body.innerHTML = '<div><video id="play12"></video></div>';
  const rtc = fakeRtc();
  if (!hasRtc) vi.stubGlobal("RTCPeerConnection", undefined);
  const onState = vi.fn();
  return { ...rtc, onState, handle: playFormat(mode).videoPlay("play12", ADDRESS, onState, options) };
}

test("the first picture is reported once, with the channel of the element's id", async () => {
  const { onState, showPictures, handle, openPeers } = start();
  await pass(2000);
  expect(onState).not.toHaveBeenCalled();
  showPictures();
  // Well past the 3000 ms limit, so a timer still running would show up as a fallback or a second
  // report.
  await pass(10_000);
  expect(onState.mock.calls).toEqual([[1, 12]]);
  expect(playFlv).not.toHaveBeenCalled();
  handle?.close();
  expect(openPeers()).toBe(0);
});

const inbound = (fields: object) => ({ type: "inbound-rtp", kind: "video", codecId: "codec", ...fields });

// The first three rows use up the whole limit, 3000 ms or 4000 where H.265 is supported. The last
// two differ from "no picture" only in their stats, and these end the wait sooner.
test.each([
  ["a silent server", "unknown", undefined, 3000],
  ["no picture", "unknown", {}, 3000],
  ["H.265 where it may be decoded", "supported", { mimeType: "video/H265" }, 4000],
  ["H.265 where that is in doubt", "unknown", { mimeType: "video/H265" }, 1200],
  ["frames that don't decode", "unknown", { framesReceived: 9 }, 2200],
] as const)("%s leads to the fallback", async (_, h265, seen, ms) => {
  const { server, onState, openPeers, handle } = start(MODE.video, {}, h265);
  // The inbound entry refers to its codec by the id "codec", so the same fields are stored under
  // that key as well.
  if (seen) server.stats.set("video", inbound(seen)).set("codec", seen);
  else server.code = undefined;
  // One millisecond short of the limit and then the last one: the fallback may come neither early
  // nor late.
  await pass(ms - 1);
  expect(playFlv).not.toHaveBeenCalled();
  await pass(1);
  const [, options] = playFlv.mock.calls[0] ?? [];
  expect([options?.url, openPeers()]).toEqual(["wss://media.test:8443/live/abc.live.flv?sid=a%2Fb", 0]);
  options?.onPlay();
  expect(onState.mock.calls).toEqual([[1, 12]]);

  handle?.close();
  expect(playFlv.mock.results[0]?.value.destroy).toHaveBeenCalledOnce();
  expect(document.querySelector("[data-flv-host]")).toBeNull();
});

// A connection lost before anything is reported starts the fallback without waiting for the time
// limit. The second loss finds the fallback under way and is ignored, so the only report is the 0
// from the fallback's own error.
test.each([
  ["before the server answers", undefined],
  ["before its first picture", 0],
])("a connection that fails %s leads to the fallback at once, whose failure is told once", async (_, code) => {
  const { server, onState, lose, showPictures, openPeers } = start();
  server.code = code;
  await pass();
  lose();
  await pass();
  expect([playFlv.mock.calls.length, openPeers(), onState.mock.calls]).toEqual([1, 0, []]);
  showPictures(); // one that was still under way
  lose();
  playFlv.mock.calls[0]?.[1].onError();
  await pass(10_000);
  expect([playFlv.mock.calls.length, onState.mock.calls]).toEqual([1, [[0, 12]]]);
});

// `start` clears the calls of `playFlv`, so the last expectation counts those of the push alone. A
// push may not fall back and reports 0 instead.
test("without WebRTC the fallback begins at once, and a push fails", async () => {
  // Of two imports at once, Vitest mocks only the first.
  preloadFlvPlayer();
  await vi.dynamicImportSettled();
  const hasRtc = false;
  start(MODE.video, {}, "unknown", hasRtc);
  await pass();
  expect(playFlv).toHaveBeenCalledOnce();
  const { onState } = start(MODE.push, {}, "unknown", hasRtc);
  await pass();
  expect([onState.mock.calls, playFlv.mock.calls]).toEqual([[[0, 12]], []]);
});

// The 10 s go past the moment when the connection timer fires. It finds the failure already
// reported and starts no fallback.
test("a refused offer fails at once and for good", async () => {
  const { server, onState } = start();
  server.code = -400;
  await pass(10_000);
  expect([onState.mock.calls, playFlv.mock.calls]).toEqual([[[0, 12]], []]);
});

// Closing aborts the player's signal. The address that arrives afterwards is dropped, and not even
// a failure is reported, since `report` is silent after an abort.
test("a player that is closed while its fallback asks for an address starts nothing", async () => {
  let answer = (_: object) => {};
  const asked = vi.spyOn(mediaApi, "previewVideo").mockReturnValue(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  const { handle, onState } = start(MODE.video, { isH5: true, deviceId: "7", channel: 12 });
  await pass(3000);
  expect(asked).toHaveBeenCalledWith({ deviceId: "7", channels: [12], dataType: 1, streamType: 0, playFormat: 3 });
  handle?.close();
  answer({ data: { data: { videos: [{ playUrl: "ws://media.test/a.flv" }] } } });
  await pass(1000);
  expect([onState.mock.calls, playFlv.mock.calls]).toEqual([[], []]);
});

// Listening turns the fallback off, and without one the remote stream itself counts as playing, so
// no picture is awaited. The push is closed before `getUserMedia` has resolved: its track must be
// stopped and no offer sent.
test("listening needs no picture, and a microphone that is allowed too late is let go", async () => {
  const listening = start(MODE.listen);
  await pass(10_000);
  expect([listening.onState.mock.calls, playFlv.mock.calls]).toEqual([[[1, 12]], []]);

  const stop = vi.fn();
  vi.stubGlobal("navigator", {
    userAgent: "",
    mediaDevices: { getUserMedia: async () => ({ getTracks: () => [{ stop }] }) },
  });
  const pushing = start(MODE.push);
  pushing.handle?.close();
  await pass();
  expect([stop.mock.calls.length, pushing.server.offers, pushing.onState.mock.calls]).toEqual([1, [], []]);
});

// Without an `app` the path begins with `rtp`; without a `stream` there is no address.
test.each([
  ["http://a:1/x?stream=s", "ws://a:1/rtp/s.live.flv"],
  ["http://a:1/x?app=live", undefined],
  ["no address", undefined],
])("the FLV address of %s", async (playUrl, flv) => {
  expect(await resolveFlvUrl(playUrl, {})).toBe(flv);
});

// The flag joins an existing query with "&". Edge also names Chrome/120 but gets 0, so the version
// of Chrome alone doesn't decide.
test.each([
  ["Chrome/120 Safari", "a?b", "a?b&hevc=1"],
  ["Chrome/104 Safari", "a", "a?hevc=0"],
  ["Chrome/120 Safari Edg/120", "a", "a?hevc=0"],
  ["Version/17 Safari", "a", "a?hevc=1"],
  ["Version/17 Safari", "", ""],
])("%s tells the server of H.265 in '%s'", (userAgent, url, flagged) => {
  vi.spyOn(navigator, "userAgent", "get").mockReturnValue(userAgent);
  expect(hevcUtil.appendHevcFlag(url)).toBe(flagged);
});
