import { beforeEach, vi } from "vitest";

// Components start timers that would outlive the test's window. So a test that has a window has the fake clock too.
beforeEach(({ onTestFinished }) => {
  // Not the date: while that stands still, Vue drops an event that bubbles to a second listener.
  const toFake = ["setTimeout", "clearTimeout", "setInterval", "clearInterval"] as const;
  if (typeof window !== "undefined") vi.useFakeTimers({ toFake: [...toFake] });
  onTestFinished(() => void vi.useRealTimers());
});
