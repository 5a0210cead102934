// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { fakeRtc } from "../../../test/fakeRtc.ts";
import { openOnlinePage } from "../../../test/onlinePage.ts";
import type { SamplePlatform } from "../../sample/platform/platform.ts";
import { phoneNetwork } from "../../ui/phoneNetwork.ts";
import { useOnlineCarStore } from "../host/carStore.ts";
import { goBackOnePage } from "../host/history.ts";
import { useOnlineUserStore } from "../host/userStore.ts";
import { mediaApi } from "../platform/mediaApi.ts";
import { jpegOf } from "../player/still.ts";

// Stands in for the fallback player: a live one reports its picture at once, and its picture count
// is the clock, so it never seems to stand still.
vi.mock("../player/flvPlayer.ts", () => ({
  preloadDecoder() {},
  playFlv(_: Element, { isLive, onPlay }: { isLive?: boolean; onPlay(): void }) {
    if (isLive) queueMicrotask(onPlay);
    return { pictures: () => Date.now(), destroy() {} };
  },
}));
// The snapshot test below relies on this length: it expects the picture to travel in two parts.
vi.mock("../player/still.ts", () => ({ jpegOf: vi.fn(() => `data:image/jpeg;base64,${"A".repeat(24_577)}`) }));

/**
 * The order of the selectors is also their rank: a tile that is both closed and failed counts as
 * failed. Each index picks its letter from "wfcl", and a tile in none of these states adds
 * nothing, so the text would be too short.
 */
const stateOf = (tile: Element) =>
  [".van-loading", ".failed", ".closed", ".live.on"].findIndex((selector) => tile.querySelector(selector));
/** A letter a tile: waiting, failed, closed or live. */
const tileStates = () =>
  [...document.querySelectorAll("[id*=-btn-video-]")].map((tile) => "wfcl"[stateOf(tile)]).join("");

/** The first vehicle with six cameras, of which the shell may claim more. */
async function openLive({ devMaxChn = 6, prepare = (_: SamplePlatform) => {} } = {}) {
  // Comes before the page is opened, because the page makes its connections while it opens.
  const rtc = fakeRtc();
  const page = await openOnlinePage("/realVideo", {
    init: { deviceData: { deviceId: "013930500000", deviceName: "100 ADK 02", devMaxChn } },
    prepare(platform) {
      // Six real cameras, so a shell that claims seven gets no address for the last. The test's
      // own `prepare` runs afterwards and may change this vehicle again.
      Object.assign(platform.vehicles[0] ?? {}, { channels: 6 });
      prepare(platform);
    },
  });
  async function play() {
    rtc.showPictures();
    await page.pass();
  }
  await play();
  return {
    ...page,
    ...rtc,
    play,
    states: tileStates,
    // Cuts the first 8 of the 12 digits of the ID: "013930500000_1_video" becomes "0000_1_video".
    streams: () => page.platform.streams.status().streams.map((name) => name.slice(8)),
    // Keeps the calls and the listening, as channel and kind: "013930500000_1_talk" gives
    // "1_talk", while a "_video" stream gives nothing.
    sounds: () => page.platform.streams.status().streams.flatMap((name) => /\d_(talk|listening)/.exec(name)?.[0] ?? []),
    sent: (code: number) => page.posted.filter((message) => message.code === code).map(({ body }) => body),
    isOn: (id: string) => page.find(id).getAttribute("aria-pressed") === "true",
    async turn(arrow: 0 | 1) {
      await page.tap(document.querySelectorAll<HTMLElement>(".page-bar button")[arrow] as HTMLElement);
      await play();
    },
    async answerIntercom(...results: object[]) {
      // The plug-in answers through a function that the page puts on its host; when there is none
      // at the moment, the answer is lost.
      for (const result of results) page.host.callJSResult_intercom?.(result);
      await page.pass();
    },
  };
}
/**
 * A start takes both: the first answers the request, and only the second reports that the call
 * runs.
 */
const STARTED = [{ code: "200" }, { type: "status", state: "running" }];

test("four channels play at a time; a closed one stays closed, and one without an address fails", async () => {
  const page = await openLive({ devMaxChn: 7 });
  // Tiles 1 to 4 play. Channels 5 and 6 have addresses but wait, since only the current page gets
  // players, and 7 has failed for want of an address.
  expect([page.states(), page.openPeers(), page.text("-currentChannels")]).toEqual([
    "llllwwf",
    4,
    "Showing channels 1-4",
  ]);
  // The list travels as a JSON text within the message. A player that was sent along would show up
  // below in place of its channel number.
  const reported = page.sent(70009).map((body) => JSON.parse((body as { arr: string }).arr));
  // All count as open from the request on: the page may be closed before its answer.
  expect(reported.map((open) => open.map(({ channel, player }: never) => player ?? channel))).toEqual([
    [1, 2, 3, 4, 5, 6, 7],
    [1, 2, 3, 4, 5, 6],
  ]);

  await page.tap("-btn-video-1");
  // Lets the time for a double tap pass, so that the next tap is a single one.
  await page.pass(500);
  const toggle = document.querySelector(".toggle") as HTMLElement;
  await page.tap(toggle);
  expect(page.streams()).not.toContain("0000_2_video");
  // The very button that opens it again: the next tap may come at once.
  expect(toggle).toBe(document.querySelector(".closed"));
  // A page turn asks anew for all channels but the closed ones, so tile 2 keeps its state while 1,
  // 3 and 4 go back to waiting.
  await page.turn(1);
  expect([page.states(), page.openPeers(), page.text("-currentChannels")]).toEqual([
    "wcwwllf",
    2,
    "Showing channels 5-7",
  ]);
  // Three connections for four tiles: the return must not open the closed camera again.
  await page.turn(0);
  expect([page.states(), page.openPeers()]).toEqual(["lcllwwf", 3]);
  expect(page.streams()).not.toContain("0000_2_video");

  await page.back();
  expect([page.openPeers(), page.streams()]).toEqual([0, []]);
});

test("refused streams give error tiles, and the video switch opens them again", async () => {
  const page = await openLive({ devMaxChn: 2 });
  await page.tap("-videoSwitch");
  // The platform still gives addresses, but the media server now refuses the offers made with
  // them.
  page.server.code = -1;
  await page.tap("-videoSwitch");
  expect([page.states(), page.openPeers()]).toEqual(["ff", 0]);
  page.server.code = 0;
  // With every tile in error the page counts as dark, so the switch opens the channels instead of
  // closing them.
  await page.tap("-videoSwitch");
  await page.play();
  expect(page.states()).toBe("ll");
});

test("a closed channel that can't be opened says so, and its next tap tries again", async () => {
  const page = await openLive({ devMaxChn: 2 });
  const tapMask = () => page.tap(document.querySelector(".closed") as HTMLElement);
  await page.tap("-videoSwitch");
  page.vehicle.online = false;
  await tapMask();
  // Tile 1 is now closed and in error at once, and the error ranks first. Its mask is still there,
  // so the next `tapMask` hits the same tile.
  expect([page.states(), page.toast()]).toEqual(["fc", expect.stringContaining("device is online")]);
  page.vehicle.online = true;
  await tapMask();
  await page.play();
  expect(page.states()).toBe("lc");
});

test("a microphone can be turned off after its channel has failed", async () => {
  const page = await openLive({ devMaxChn: 1 });
  await page.tap("-videoSwitch");
  await page.tap("-speaker-bottom");
  await page.answerIntercom(...STARTED);
  // The camera is closed by now and the call goes on without it; opening the camera again fails
  // and must not end the call.
  page.server.code = -1;
  await page.tap("-videoSwitch");
  expect([page.states(), page.sounds()]).toEqual(["f", ["1_talk"]]);
  await page.tap("-speaker-bottom");
  await page.answerIntercom({ code: "200" });
  expect(page.sounds()).toEqual([]);
  // The tap before could still end the call, but a new one isn't begun on a channel in error.
  await page.tap("-speaker-bottom");
  expect([page.sounds(), page.toast()]).toEqual([[], "No video data"]);
});

// The columns are the name, the list of channels, what the platform answers as `videos`, and the
// tiles' states. "2,1" is sorted first, so the null belongs to channel 1, which fails, and the
// address to channel 2, which waits.
test.each([
  ["no channels", "", [], ""],
  ["a garbled reply", "2,1", [null, { playUrl: "http://m/2" }], "fw"],
  ["a reply that holds no list", "1", 7, "f"],
])("embedded with %s, no mask stays over the page", async (_, nChnList, videos, states) => {
  fakeRtc();
  vi.spyOn(mediaApi, "previewVideo").mockResolvedValue({ data: { code: 200, data: { videos } } } as never);
  vi.spyOn(mediaApi, "closePreviewVideo").mockResolvedValue({});
  const start = { terminalType: "h5", ip: "m", port: "1", nChnList };
  const page = await openOnlinePage("/realVideo", { start, init: false });
  // No toast may be left either: the progress message has to go even when no channel can be
  // opened.
  expect([tileStates(), page.toast(), page.has("-videoSwitch")]).toEqual([states, undefined, states !== ""]);
});

test("a tile that draws no frame after the page's return is attached anew, and tried three times", async () => {
  const page = await openLive({ devMaxChn: 1 });
  const [play, attach] = [vi.fn(async () => {}), vi.fn()];
  const stream = { active: true };
  // The element keeps its stream, takes a request for a frame and never answers it, which is how a
  // tile looks that draws nothing. The setter records each attachment.
  Object.defineProperties(page.find("play1"), {
    srcObject: { get: () => stream, set: attach },
    clientWidth: { value: 195 },
    play: { value: play },
    requestVideoFrameCallback: { value() {} },
    cancelVideoFrameCallback: { value() {} },
  });
  document.dispatchEvent(new Event("visibilitychange"));
  await page.pass(5000);
  // Three attempts to play, and a single new attachment: the stream is taken off with null and
  // then put back.
  expect([play.mock.calls.length, attach.mock.calls]).toEqual([3, [[null], [stream]]]);
});

test("a tile that was paused while it loaded plays with its first picture", async () => {
  const play = vi.spyOn(HTMLMediaElement.prototype, "play");
  const page = await openLive({ devMaxChn: 2 });
  // Lists the element of each call, so this also proves that neither tile was played twice.
  expect(play.mock.contexts).toEqual([page.find("play1"), page.find("play2")]);
});

test("a picture that stops is an error until it moves again, and one that is paused has a play sign", async () => {
  const page = await openLive({ devMaxChn: 2 });
  const decode = (framesDecoded: number) =>
    page.server.stats.set("v", { type: "inbound-rtp", kind: "video", framesDecoded });
  decode(7);
  // The count of decoded frames stays at 7. Ten seconds of that are still accepted, and the check
  // a second later makes it an error.
  await page.pass(10_000);
  expect(page.states()).toBe("ll");
  await page.pass(1000);
  expect(page.states()).toBe("ff");
  // A single further frame is enough, without a new connection.
  decode(8);
  await page.pass(1000);
  expect(page.states()).toBe("ll");

  const video = page.find("play2") as HTMLVideoElement;
  video.dispatchEvent(new Event("pause"));
  await page.pass();
  // One tile is still live and the other has its play sign, which makes two elements.
  expect(document.querySelectorAll(".live.on, .toggle")).toHaveLength(2);
  // The page follows the element's events, so the replacement has to fire the one that a real
  // start brings.
  vi.spyOn(video, "play").mockImplementation(async () => void video.dispatchEvent(new Event("play")));
  await page.tap(document.querySelector(".toggle") as HTMLElement);
  expect(document.querySelectorAll(".live.on")).toHaveLength(2);
});

test("a fallback's picture is live, whatever pauses the hidden element behind it", async () => {
  const page = await openLive({ devMaxChn: 1 });
  await page.tap("-videoSwitch");
  // The connection is made but brings no stream, so after some seconds the fallback takes over.
  page.server.sendsStream = false;
  await page.tap("-videoSwitch");
  await page.pass(5000);
  expect(page.find("play1").style.display).toBe("none");
  // A browser may pause an element that is hidden; here that says nothing about the picture, which
  // the fallback draws.
  page.find("play1").dispatchEvent(new Event("pause"));
  await page.pass();
  expect([page.states(), document.querySelector(".toggle")]).toEqual(["l", null]);
});

test("Back waits three seconds for a silent platform, and takes nobody out of the next page", async () => {
  const page = await openLive({ devMaxChn: 1 });
  // The platform takes the stops but never answers them, unlike a network that is away, for which
  // Back doesn't wait.
  page.platform.onRequest = (name) => !name.startsWith("Stop");
  await page.back();
  await page.pass(2000);
  // The user goes on to another page while Back is still waiting. When the wait ends, it must not
  // act on the page that is open by then.
  page.router.push("/rtl");
  await page.pass(5000);
  expect([page.router.currentRoute.value.path, page.sent(70013)]).toEqual(["/rtl", []]);
  page.router.back();
  await page.pass(1000);
  await page.back();
  // Now nobody leaves meanwhile, so Back is carried out once the three seconds are over.
  await page.pass(3000);
  await page.pass(300);
  expect(page.sent(70013)).toHaveLength(1);
});

test("late answers to a short look don't end the pictures of the next one", async () => {
  const page = await openLive({ devMaxChn: 1 });
  // Each answer takes two seconds, longer than the looks themselves, so starts and stops of an
  // earlier look are still under way when the next one begins.
  page.platform.onRequest = () => new Promise((done) => setTimeout(done, 2000));
  for (let round = 0; round < 2; round++) {
    page.router.push("/rtl");
    await page.pass(100);
    page.router.back();
    await page.pass(round === 0 ? 1000 : 5000);
  }
  await page.play();
  expect([page.states(), page.streams()]).toEqual(["l", ["0000_1_video"]]);
});

test("a vehicle that is offline is told in a dialog, and a platform that is silent after 15 s", async () => {
  const page = await openLive({
    devMaxChn: 2,
    // The vehicle is offline, but the platform says so only after 20 s. The toast comes first, at
    // 15 s, and the dialog with the answer.
    prepare: (platform) => {
      Object.assign(platform.vehicles[0] ?? {}, { online: false });
      platform.onRequest = (name) =>
        !name.startsWith("StartPreview") || new Promise((done) => setTimeout(done, 20_000));
    },
  });
  await page.pass(15_000);
  expect(page.toast()).toContain("timed out");
  await page.pass(5000);
  expect(page.states()).toBe("ff");
  expect(page.text()).toContain("Check that the device is online");
});

// Forty pixels to the left are the least that turns the page. A swipe to the right on the first
// page has nowhere to go.
test.each([
  [-39, "1-4"],
  [-40, "5-6"],
  [90, "1-4"],
])("a swipe of %i px shows channels %s", async (way, range) => {
  const page = await openLive();
  for (const [type, clientX] of [
    ["pointerdown", 100],
    ["pointermove", 100 + way],
    ["pointerup", 100 + way],
  ] as const) {
    page.find("-btn-video-0").dispatchEvent(new PointerEvent(type, { clientX, bubbles: true }));
  }
  await page.pass();
  expect(page.text("-currentChannels")).toContain(range);
});

test("a double tap shows one channel; leaving from the full screen undoes the turn", async () => {
  const page = await openLive();
  await page.tap("-btn-video-2");
  // The second tap comes too late to count with the first. The third follows it at once, and those
  // two make the double tap.
  await page.pass(499);
  await page.tap("-btn-video-2");
  expect(page.text("-currentChannels")).toBe("Showing channels 1-4");
  await page.tap("-btn-video-2");
  expect(page.text("-currentChannels")).toBe("Showing channel 3");
  await page.pass(1000);
  expect(page.find("-btn-video-2").querySelector(".toggle")).toBeNull(); // the next double tap would press it
  await page.tap("-fullscreen-bottom");
  expect(document.body.style.transform).toContain("rotate");
  // With the full screen on, going back only undoes the turn and reports that it has done
  // something.
  expect([goBackOnePage(), document.body.style.transform]).toEqual([true, ""]);
  await page.tap("-fullscreen-bottom");
  expect(document.body.style.transform).toContain("rotate");
  // This time the page is left by the router, past that step, so the page itself has to undo the
  // turn.
  await page.router.push("/");
  await page.pass();
  expect([document.body.style.transform, page.openPeers(), page.streams()]).toEqual(["", 0, []]);
});

test("a change of vehicle ends the former one's players, call and streams first", async () => {
  const page = await openLive();
  await page.tap("-speaker-bottom");
  await page.answerIntercom(...STARTED);
  useOnlineCarStore().deviceData = { deviceId: "013930500131", deviceName: "137 BMF 02", devMaxChn: 1 };
  await page.pass();
  // Everything of the former vehicle has ended and nothing of the new one has begun, so the two
  // never overlap.
  expect([page.openPeers(), page.streams(), page.sent(70016)]).toEqual([
    0,
    [],
    [{ deviceId: "013930500000", channel: 1 }],
  ]);
  // The new picture comes although the plug-in hasn't answered the end of the call.
  await page.pass(500);
  expect([page.openPeers(), page.streams()]).toEqual([1, ["0131_1_video"]]);
  expect(page.text()).toContain("ID: 013930500131");
});

/** From now on the network loses these requests, or holds them, until the returned function is called. */
function loseRequests(done: () => Promise<never> = () => Promise.reject({ isUnsent: true }), lost = "StopPreview") {
  const request = vi.mocked(phoneNetwork.request);
  // Whatever answers now is kept, both for the other requests and for the return, so a test may
  // lose requests several times.
  const answer = request.getMockImplementation() as typeof phoneNetwork.request;
  request.mockImplementation((options) =>
    options.url.includes(lost) ? { done: done(), abort() {} } : answer(options),
  );
  return () => request.mockImplementation(answer);
}

test("stops are sent until they arrive, and new pictures of that vehicle wait for them", async () => {
  const page = await openLive({ devMaxChn: 1 });
  let comeBack = loseRequests();
  const choose = (deviceId: string) => {
    useOnlineCarStore().deviceData = { deviceId, deviceName: deviceId, devMaxChn: 1 };
  };
  choose("013930500131");
  await page.pass(20_000);
  // The former camera stays on as long as its stop is lost, but the pictures of another vehicle
  // don't wait for that.
  expect(page.streams()).toEqual(["0000_1_video", "0131_1_video"]);
  comeBack();
  await page.pass(3000);
  expect(page.streams()).toEqual(["0131_1_video"]);

  comeBack = loseRequests();
  choose("013930500000");
  await page.pass(1000);
  // From here on only the requests after the return to the first choice are counted.
  page.asked.length = 0;
  choose("013930500131");
  await page.pass(1500);
  // A stop for this very vehicle is still on its way. If the preview overtook it, the stop would
  // end the new picture.
  expect(page.asked).not.toContain("StartPreviewDeviceVideoV2");
  comeBack();
  await page.pass(3000);
  expect([page.asked.filter((name) => name.startsWith("Start")).length, page.streams()]).toEqual([1, ["0131_1_video"]]);

  // Pictures wait for 6 s at most, and then none of those stops may leave any more.
  comeBack = loseRequests();
  choose("013930500000");
  await page.pass(1000);
  choose("013930500131");
  // One second more than the longest wait, so the preview has been sent although the stops are
  // still lost.
  await page.pass(7000);
  comeBack();
  await page.pass(10_000);
  expect(page.streams()).toEqual(["0131_1_video"]);
});

/** The platform has forgotten the session, and a page that asks for something has heard of it. */
async function renewSession(page: Awaited<ReturnType<typeof openLive>>) {
  page.platform.sessions.clear();
  // Any request will do: its refusal makes the page log in again. Nobody waits for the answer
  // here.
  mediaApi.getDownloadStatus({ taskIds: [] });
  await page.pass();
}

test("cameras that are left during a login end with it, and one that was opened again goes on", async () => {
  const page = await openLive({ devMaxChn: 2 });
  // Holds the login for nine seconds, so that all the taps below fall within it.
  page.platform.onRequest = (name) => name !== "10000" || new Promise((done) => setTimeout(done, 9000));
  await renewSession(page);
  await page.tap("-btn-video-1");
  await page.pass(500);
  await page.tap(document.querySelector(".toggle") as HTMLElement);
  await page.tap(document.querySelector(".closed") as HTMLElement);
  page.asked.length = 0;
  await page.pass(10_000);
  // The closing and the opening both waited for the login. The stop has lost its purpose by then,
  // and only the preview is sent.
  expect(page.asked.filter((name) => /^St/.test(name))).toEqual(["StartPreviewDeviceVideoV2"]);

  await page.pass(60_000);
  await renewSession(page);
  await page.router.push("/rtl");
  // Half a second more than the login takes: the stops of the page that was left must follow it at
  // once.
  await page.pass(9500);
  expect(page.streams()).toEqual([]);
});

test("a stop that is refused after another request has renewed the session is repeated", async () => {
  const page = await openLive({ devMaxChn: 1 });
  page.platform.sessions.clear();
  // The stop leaves with the old session and is held for two seconds. Meanwhile `renewSession`
  // brings a new one, so the refusal speaks of a session that is already replaced.
  page.platform.onRequest = (name) => !name.startsWith("Stop") || new Promise((done) => setTimeout(done, 2000));
  await page.router.push("/rtl");
  await renewSession(page);
  // Two seconds for the refused stop and two for its repetition.
  await page.pass(4000);
  expect(page.streams()).toEqual([]);
});

test("a camera that is closed before the request for all has reached the platform stays off", async () => {
  const page = await openLive();
  const request = vi.mocked(phoneNetwork.request);
  const answer = request.getMockImplementation() as typeof phoneNetwork.request;
  request.mockImplementation((options) => {
    // Only previews are slow, so a stop that is sent after one arrives before it.
    const isLate = options.url.includes("StartPreview");
    const sent = new Promise((resolve) => setTimeout(resolve, isLate ? 3000 : 0));
    return { done: sent.then(() => answer(options).done), abort() {} };
  });
  // Asks for all six channels, and that request is still on its way while the next two taps close
  // 5 and 6 and open 6 again.
  await page.turn(1);
  await page.tap("-videoSwitch");
  await page.tap(document.querySelector("#src-views-realVideo-btn-video-5 .closed") as HTMLElement);
  await page.pass(7000);
  // When the late answer comes, `askFor` stops 5 once more, as it is closed. Channel 6 is still
  // marked closed but also `toggling`, so it is spared, and its own preview keeps it on.
  expect(page.streams()).toEqual([1, 2, 3, 4, 6].map((channel) => `0000_${channel}_video`));
});

test("Back doesn't wait for a network that is away; the stops go on behind it", async () => {
  const page = await openLive({ devMaxChn: 1 });
  const comeBack = loseRequests();
  await page.back();
  await page.pass(300);
  // Back is done within 300 ms while the camera is still on: a request that can't leave isn't
  // worth waiting for.
  expect([page.sent(70013).length, page.streams()]).toEqual([1, ["0000_1_video"]]);
  comeBack();
  await page.pass(1000);
  expect(page.streams()).toEqual([]);
});

test("neither a call nor the next page of cameras waits until the end of listening has arrived", async () => {
  const page = await openLive();
  await page.tap("-audio-bottom");
  // These requests neither arrive nor fail, the hardest case for code that awaits them.
  loseRequests(() => new Promise(() => {}));
  await page.tap("-speaker-bottom");
  await page.answerIntercom(...STARTED);
  expect(page.isOn("-speaker-bottom")).toBe(true);
  await page.turn(1);
  expect(page.states().slice(4)).toBe("ll");
});

test("the sound is on for one channel, and follows the tile that is tapped", async () => {
  const page = await openLive();
  const play = vi.spyOn(page.find("audio-tree") as HTMLAudioElement, "play");
  // Within the tap, or a web view keeps it silent.
  page.find("-audio-bottom").click();
  // Checked before anything is awaited, so the call has to come from the tap itself.
  expect(play).toHaveBeenCalledOnce();
  await page.pass();
  await page.tap("-btn-video-1");
  // Four connections for the pictures and a fifth for the sound, which has moved from channel 1 to
  // 2.
  expect([page.sounds(), page.openPeers()]).toEqual([["2_listening"], 5]);
  play.mockClear();
  // After the return of the page the sound has to be started again, and once is enough.
  document.dispatchEvent(new Event("visibilitychange"));
  await page.pass(500);
  expect(play).toHaveBeenCalledOnce();

  await page.tap("-speaker-bottom");
  await page.answerIntercom(...STARTED);
  // Back to four connections: the call replaces the listening, and the plug-in carries it, not
  // this page.
  expect([page.sounds(), page.openPeers(), page.isOn("-speaker-bottom")]).toEqual([["2_talk"], 4, true]);
  await page.pass(500);
  // Tile 3, counted from 0, is channel 4. The call is to move there, which first ends the one on
  // channel 2.
  await page.tap("-btn-video-3");
  // The shell doesn't confirm the stop.
  await page.pass(3000);
  await page.answerIntercom(...STARTED);
  expect([page.sounds(), page.isOn("-speaker-bottom")]).toEqual([["4_talk"], true]);

  await page.turn(1);
  // Answers the end of the call that the page turn has caused; both sounds are off afterwards.
  await page.answerIntercom({ code: "200" });
  expect([page.sounds(), page.isOn("-speaker-bottom"), page.isOn("-audio-bottom")]).toEqual([[], false, false]);
});

test("a call that is moved to another camera during a short loss goes on there", async () => {
  const page = await openLive();
  await page.tap("-speaker-bottom");
  await page.answerIntercom(...STARTED);
  const comeBack = loseRequests(undefined, "Voip");
  await page.tap("-btn-video-1");
  await page.answerIntercom({ code: "200" });
  // Shorter than the 3 s for which the intercom waits for its stop, so the stop of channel 1 can
  // still arrive before the new call is asked for.
  await page.pass(1500);
  comeBack();
  await page.pass(1000);
  await page.answerIntercom(...STARTED);
  expect([page.sounds(), page.isOn("-speaker-bottom")]).toEqual([["2_talk"], true]);
});

test("whichever tile is tapped while a call starts, the buttons show and end that call", async () => {
  const page = await openLive({ devMaxChn: 3 });
  await page.tap("-speaker-bottom");
  // Selects channel 2 while the call on channel 1 is still waiting for the plug-in. The call stays
  // on the channel it was begun on.
  await page.tap("-btn-video-1");
  await page.answerIntercom(...STARTED);
  // The sound button is pressed as well, since a call brings the vehicle's sound with it.
  expect([page.sounds(), page.isOn("-speaker-bottom"), page.isOn("-audio-bottom")]).toEqual([["1_talk"], true, true]);
  await page.tap("-speaker-bottom");
  await page.answerIntercom({ code: "200" });
  expect([page.sounds(), page.isOn("-speaker-bottom"), page.isOn("-audio-bottom")]).toEqual([[], false, false]);
});

// The last column is how long the user waits for the message. A refusal is told at once, while the
// other two use up the 10 s for a start.
test.each([
  ["accepts but never runs", [{ code: 200 }], 10_000],
  ["refuses", [{ code: "-1" }], 0],
  ["stays silent", [], 10_000],
])("a plug-in that %s brings no call, and the user hears so", async (_, results, ms) => {
  const page = await openLive();
  await page.tap("-speaker-bottom");
  await page.answerIntercom(...results);
  await page.pass(ms);
  expect(page.toast()).toContain("microphone permission");
  // Answers the request to end the call, which is sent even when the plug-in never said that it
  // runs.
  await page.answerIntercom({ code: 200 });
  expect([page.isOn("-speaker-bottom"), page.sounds(), page.sent(70016).length]).toEqual([false, [], 1]);
});

test("a call that loses its connection ends as by its button", async () => {
  const page = await openLive();
  await page.tap("-speaker-bottom");
  await page.answerIntercom(...STARTED);
  expect([page.isOn("-speaker-bottom"), page.sounds()]).toEqual([true, ["1_talk"]]);
  // The first message reports the loss, and the second answers the stop that follows from it. A
  // single stop is sent, although nobody pressed the button.
  await page.answerIntercom({ type: "status", state: "stopped" }, { code: "200" });
  expect([page.isOn("-speaker-bottom"), page.sounds(), page.sent(70016).length]).toEqual([false, [], 1]);
});

// The columns are the name, the address for the voice, what the collector says first, and whether
// a call comes about. The local addresses lead to the collector, and the other one to the
// browser's microphone.
test.each([
  ["the browser's microphone", "http://media.test/push", undefined, true],
  ["the browser's microphone and no way to the server", "http://media.test/push", undefined, false],
  ["a collector that plays nothing", "http://LOCALHOST:9/push", "ready", false],
  ["a collector that can't work", "http://127.0.0.1:9/push", '{"code":608}', false],
])("outside the phone, with %s, the start ends after 10 s at most", async (_, pushUrl, greeting, isOn) => {
  const page = await openLive();
  const sockets: { url: string; isOpen: boolean }[] = [];
  vi.stubGlobal(
    "WebSocket",
    class {
      isOpen = true;
      onmessage?: (event: object) => void;
      readonly url: string;
      constructor(url: string) {
        this.url = url;
        sockets.push(this);
        // Waits a turn, because the handler is set only after the constructor has returned.
        setTimeout(() => this.onmessage?.({ data: greeting }));
      }
      close() {
        this.isOpen = false;
      }
    },
  );
  const microphone = { getTracks: () => [], getAudioTracks: () => [] };
  vi.stubGlobal("navigator", { userAgent: "", mediaDevices: { getUserMedia: async () => microphone } });
  vi.spyOn(mediaApi, "startVoip").mockResolvedValue({ pushUrl, playUrl: "http://media.test/play" });
  const stopVoip = vi.spyOn(mediaApi, "stopVoip").mockResolvedValue({});
  useOnlineUserStore().appType = "h5";
  // No stream ever comes, so only the connection can make the call stand; `connects` decides
  // whether it does.
  Object.assign(page.server, { sendsStream: false, connects: isOn });
  await page.tap("-speaker-bottom");
  await page.pass(1);
  // Code 608 is told right away. "ready" isn't JSON and so has no code, which counts as a
  // collector that works.
  expect(page.toast()?.includes("collector") ?? false).toBe(greeting?.includes("608") ?? false);
  await page.pass(10_000);
  // A call that stands has a fifth connection and no stop. One that fails has sent one stop and
  // left only the four pictures.
  expect([page.isOn("-speaker-bottom"), stopVoip.mock.calls.length, page.openPeers()]).toEqual(
    isOn ? [true, 0, 5] : [false, 1, 4],
  );
  if (isOn) {
    page.lose();
    await page.pass();
    expect([page.isOn("-speaker-bottom"), stopVoip.mock.calls.length, page.openPeers()]).toEqual([false, 1, 4]);
  }
  // The host is written in small letters after parsing, and the path is `/ws`. Either way the
  // socket ends up closed; without a collector none is made.
  expect(sockets).toMatchObject(greeting ? [{ url: expect.stringMatching(/^ws:.*:9\/ws$/), isOpen: false }] : []);
  // Puts the store back as it was, for the tests that follow.
  useOnlineUserStore().appType = "app";
});

test("two snapshots of one second travel one after the other, and the shell's silence is a failure", async () => {
  const page = await openLive();
  // Both taps fall in this second, so both pictures get the same file name.
  vi.setSystemTime(new Date(2024, 0, 5, 9, 30, 7));
  await page.tap("-snapshot");
  await page.tap("-snapshot");
  await page.pass(200);
  expect(jpegOf).toHaveBeenCalledWith(page.find("play1"), { width: 1280, height: 720 }, 0.85);
  const fileName = "snapshot_CH1_20240105_093007.jpg";
  // The order proves the queue: both parts of the first picture go before the second one starts.
  // Sent side by side they would give 0, 0, 1, 1.
  expect(page.sent(70017)).toMatchObject([0, 1, 0, 1].map((index) => ({ fileName, index, total: 2 })));
  await page.pass(12_000);
  expect(page.toast()).toBe("The snapshot failed. Try again later.");
  // An answer with an error also reaches the user, with the shell's own words in brackets.
  page.host.callJSResult_snapshot?.({ code: 500, msg: "full" });
  await page.pass();
  expect(page.toast()).toContain("(full)");
});

test("the cards ask for the position every 10 s, for the attributes once, and stop with the page", async () => {
  const page = await openLive();
  const count = (name: string) => page.asked.filter((asked) => asked === name).length;
  // The look-ahead makes sure that no alarm is shown yet, so the text after the next polls must
  // come from them.
  expect(page.text()).toMatch(/AI-MDVR-4(?!.*Emergency alarm).*N 43\.\d{6}.*Name: Aidar/);
  page.vehicle.inAlarm = true;
  await page.pass(20_000);
  expect(page.text()).toContain("Emergency alarm");
  await page.router.push("/");
  await page.pass(20_000);
  // One position at the start and two in the 20 s that follow; the 20 s after leaving add none.
  expect([count("GetDeviceLastGpsCache"), count("GetDevicesAttribute")]).toEqual([3, 1]);
});

test("a session that can't be renewed is forgotten, but the shell's storage is left alone", async () => {
  const page = await openLive();
  // The stored login no longer fits, so the attempt to renew the session is refused.
  Object.assign(page.platform.users[0] ?? {}, { digest: "changed" });
  localStorage.setItem("serverList", "kept");
  sessionStorage.setItem("clickItem", "{}");
  page.platform.sessions.clear();
  expect(await mediaApi.getDownloadStatus({ taskIds: [] })).toBeUndefined();
  expect(useOnlineUserStore()).toMatchObject({ serverList: [], httpUserInfo: { sessionId: "", userName: "" } });
  // The page's own entry is removed, while the one that belongs to the shell stays, although the
  // store's `serverList` is emptied.
  expect([sessionStorage.getItem("clickItem"), localStorage.getItem("serverList")]).toEqual([null, "kept"]);
});
