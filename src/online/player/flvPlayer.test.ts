// @vitest-environment happy-dom
// @vitest-environment-options {"url": "about:blank", "settings": {"enableIframePageLoading": true}}

import { expect, type Mock, onTestFinished, test, vi } from "vitest";
import type { WebSocket } from "ws";
import { sendFlv } from "../../sample/platform/video/flv.ts";
import { playFlv } from "./flvPlayer.ts";

/**
 * Hoisted, because `vi.mock` is moved above the imports and its factory needs this object.
 */
const player = vi.hoisted(() => ({
  playInit() {},
  wakeSound: vi.fn(),
  onDecoded() {},
  onPicture(_width: number, _height: number) {},
  // Answers each packet with one decoded picture of 2 by 2. It does so from a timer, so pictures
  // appear only as the test advances the clock.
  play: () =>
    setTimeout(() => {
      player.onDecoded();
      player.onPicture(2, 2);
    }),
}));
// `new Player()` gives this one shared object, so the callbacks that `playFlv` assigns replace the
// empty ones above and `play` calls them.
vi.mock("../../ui/video/player.ts", () => ({ Player: new Proxy(class {}, { construct: () => player }) }));

function start(isLive = false) {
  const sockets: { close: Mock; onmessage?(_: object): void; onclose?(): void }[] = [];
  // `push` returns the new length, so one less is the index of the socket just added.
  const open = () => sockets[sockets.push({ close: vi.fn() }) - 1] as object;
  // Each in a window of its own, which ends with its frame.
  const WebSocket = new Proxy(class {}, { construct: open });
  vi.spyOn(HTMLIFrameElement.prototype, "contentWindow", "get").mockReturnValue({ WebSocket } as never);
  onTestFinished(() => void vi.restoreAllMocks());
  // The clock has to be faked before `playFlv` runs, which starts its timer at once.
  vi.useFakeTimers();
  // Frames left by an earlier player would spoil the count of iframes below.
  document.body.replaceChildren();
  const onError = vi.fn();
  const container = document.createElement("div");
  playFlv(container, { url: "ws://m/a.flv", hasAudioButton: true, isLive, onPlay() {}, onError });
  return { sockets, onError, container, button: container.querySelector("button") };
}

test.each([
  ["stays silent", undefined, 60_000],
  ["sends no FLV", "<html>Not found</html>", 0],
  ["sends FLV without a picture", "FLV1234567890", 60_000],
])("a server that %s fails once, and its socket is closed", (_, text, ms) => {
  const { sockets, onError } = start();
  // The silent server has no text and sends nothing. The HTML fails while it is being read, hence
  // 0 ms; the bare FLV start raises no error, and the wait for a picture runs out after 60 s.
  if (text) sockets[0]?.onmessage?.({ data: new TextEncoder().encode(text) });
  vi.advanceTimersByTime(ms);
  expect(onError).toHaveBeenCalledOnce();
  // Two more minutes show that no timer is left which could report a second failure.
  vi.advanceTimersByTime(120_000);
  expect([onError.mock.calls.length, sockets.map(({ close }) => close.mock.calls.length)]).toEqual([1, [1]]);
});

test("the tap that turns the sound on wakes it, before any has come", () => {
  const { button } = start();
  // It starts muted, so the three taps turn the sound on, off and on again; only turning it on
  // wakes it, which gives 1, 1, 2.
  const woken = [1, 0, 1].map(() => {
    button?.click();
    return player.wakeSound.mock.calls.length;
  });
  expect(woken).toEqual([1, 1, 2]);
});

/** A server behind a line that takes half of its pictures. */
function sendSlowly(socket: { onmessage?(_: object): void } | undefined) {
  // What the sample server has sent but the line hasn't delivered yet.
  const sent: Buffer[] = [];
  const server = { send: (bytes: Buffer) => sent.push(bytes), on() {}, once() {} } as unknown as WebSocket;
  const pictures = [{ units: [Uint8Array.of(0x65, 0x80, 0, 0)], isKey: true }];
  sendFlv(server, { isH265: false, description: new Uint8Array(), pictures });
  // One message gets through every 80 ms, slower than they are sent, so the queue grows and each
  // picture is later than the one before.
  setInterval(() => socket?.onmessage?.({ data: sent.shift() }), 80);
}

test("live pictures that come ever later go on by a new connection, whose failure is told; a recording's don't", () => {
  const { sockets, onError, container } = start(true);
  // Kept to show that a new connection goes on drawing on the same canvas.
  const canvas = container.querySelector("canvas");
  sendSlowly(sockets[0]);
  vi.advanceTimersByTime(15_000);
  // The first socket has been closed once, and the second is open.
  expect(sockets.map(({ close }) => close.mock.calls.length)).toEqual([1, 0]);
  // The former connection's frame has gone along with it.
  expect(document.querySelectorAll("iframe")).toHaveLength(1);
  sendSlowly(sockets[1]);
  vi.advanceTimersByTime(15_000);
  expect([sockets.length, container.querySelector("canvas"), onError.mock.calls.length]).toEqual([3, canvas, 0]);
  // Only the newest socket still has a handler here; those given up had theirs removed, so their
  // end isn't taken for a failure.
  sockets[2]?.onclose?.();
  expect(onError).toHaveBeenCalledOnce();

  // The same slow line without `isLive`: however late the pictures get, the first connection is
  // kept.
  const recording = start();
  sendSlowly(recording.sockets[0]);
  vi.advanceTimersByTime(60_000);
  expect(recording.sockets).toHaveLength(1);
});
