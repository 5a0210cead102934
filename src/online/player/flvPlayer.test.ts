// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from "vitest";
import { playFlv } from "./flvPlayer.ts";

const player = vi.hoisted(() => ({ playInit() {}, wakeSound: vi.fn() }));
vi.mock("../../ui/video/player.ts", () => ({ Player: new Proxy(class {}, { construct: () => player }) }));

function start() {
  const socket = { close: vi.fn(), onmessage(_: object) {} };
  vi.stubGlobal("WebSocket", new Proxy(class {}, { construct: () => socket }));
  onTestFinished(() => void vi.unstubAllGlobals());
  vi.useFakeTimers();
  const onError = vi.fn();
  const container = document.createElement("div");
  playFlv(container, { url: "ws://m/a.flv", hasAudioButton: true, onPlay() {}, onError });
  return { socket, onError, button: container.querySelector("button") };
}

test.each([
  ["stays silent", undefined, 60_000],
  ["sends no FLV", "<html>Not found</html>", 0],
  ["sends FLV without a picture", "FLV1234567890", 60_000],
])("a server that %s fails once, and its socket is closed", (_, text, ms) => {
  const { socket, onError } = start();
  if (text) socket.onmessage({ data: new TextEncoder().encode(text) });
  vi.advanceTimersByTime(ms);
  expect(onError).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(120_000);
  expect([onError.mock.calls.length, socket.close.mock.calls.length]).toEqual([1, 1]);
});

test("the tap that turns the sound on wakes it, before any has come", () => {
  const { button } = start();
  const woken = [1, 0, 1].map(() => {
    button?.click();
    return player.wakeSound.mock.calls.length;
  });
  expect(woken).toEqual([1, 1, 2]);
});
