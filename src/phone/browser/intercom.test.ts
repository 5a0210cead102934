// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { fakeRtc } from "../../../test/fakeRtc.ts";
import { createIntercom } from "./intercom.ts";

// The last column lists the codes the callback gets. In the third row the 200 comes from
// closeIntercom; the call that was given up reports nothing more.
test.each([
  ["a refused microphone", { isAllowed: false }, ["-1"]],
  ["a refused offer", { code: -400 }, ["-1"]],
  ["a microphone that is allowed after the call was given up", { hangsUp: true }, ["200"]],
])("%s leaves nothing open", async (_, way: { isAllowed?: boolean; code?: number; hangsUp?: boolean }, codes) => {
  const { isAllowed = true, code = 0, hangsUp } = way;
  const { server, openPeers } = fakeRtc();
  server.code = code;
  const stop = vi.fn();
  const getUserMedia = async () => (isAllowed ? { getTracks: () => [{ stop }] } : Promise.reject(new Error("Denied")));
  vi.stubGlobal("navigator", { mediaDevices: { getUserMedia } });

  const intercom = createIntercom();
  const callback = vi.fn();
  // Not awaited yet: openIntercom runs up to its wait for the microphone, so that closeIntercom in
  // the next step comes while permission is still pending.
  const opened = intercom.openIntercom({ pushUrl: "http://m/push", playUrl: "http://m/play", ch: 1 }, callback);
  if (hangsUp) intercom.closeIntercom({ ch: 1 }, callback);
  await opened;
  expect(callback.mock.calls.map(([result]) => result.code)).toEqual(codes);
  // A microphone that was granted is stopped exactly once, one that was denied has nothing to
  // stop.
  expect([openPeers(), stop.mock.calls.length]).toEqual([0, Number(isAllowed)]);
});

test("a call runs once it is connected, and a lost one closes the microphone", async () => {
  const { openPeers, lose } = fakeRtc();
  const stop = vi.fn();
  const getUserMedia = async () => {
    expect(openPeers()).toBe(0); // in Chromium such connections offer no TCP
    return { getTracks: () => [{ stop }] };
  };
  vi.stubGlobal("navigator", { mediaDevices: { getUserMedia } });
  const callback = vi.fn();
  // Results without a state, such as the closing code 200, add nothing to the list.
  const states = () => callback.mock.calls.flatMap(([{ state }]) => state ?? []);
  await createIntercom().openIntercom({ pushUrl: "http://m/push", playUrl: "http://m/play", ch: 1 }, callback);
  expect([states(), stop.mock.calls.length]).toEqual([["running"], 0]);
  // "stopped" must reach the callback before the call aborts itself, as reports after the abort
  // are dropped.
  lose();
  expect([states(), stop.mock.calls.length, openPeers()]).toEqual([["running", "stopped"], 1, 0]);
});
