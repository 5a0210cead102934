// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from "vitest";
import { postAN } from "./postAN.ts";

vi.mock("./browser.ts", () => ({ browserVersion: { android: false } }));

test("an iOS host gets the title on its channel, and only without one in its handler", () => {
  onTestFinished(() => void vi.unstubAllGlobals());
  const [handler, channel] = [vi.fn(), vi.fn()];
  vi.stubGlobal("webkit", { messageHandlers: { IosFinishWeb: { postMessage: handler } } });
  postAN.setTitle("first");
  vi.stubGlobal("IosFinishWeb", { postMessage: channel });
  postAN.setTitle("second");
  expect([handler.mock.calls, channel.mock.calls]).toEqual([[["first"]], [["second"]]]);
});
