import { afterAll, beforeEach, vi } from "vitest";

// Components start timers that would outlive the test's window. So a test that has a window has the fake clock too.
beforeEach(({ onTestFinished }) => {
  // Not the date: while that stands still, Vue drops an event that bubbles to a second listener.
  const toFake = ["setTimeout", "clearTimeout", "setInterval", "clearInterval"] as const;
  if (typeof window !== "undefined") vi.useFakeTimers({ toFake: [...toFake] });
  onTestFinished(() => void vi.useRealTimers());
});

// A worker goes on to other files, so the real timers that this one leaves behind end with it.
const leftBehind: (() => void)[] = [];
for (const [start, clear] of [
  ["setTimeout", clearTimeout],
  ["setInterval", clearInterval],
] as const) {
  const noting = new Proxy(globalThis[start], {
    apply(real, self, values) {
      const timer = Reflect.apply(real, self, values);
      leftBehind.push(() => clear(timer));
      return timer;
    },
  });
  Object.assign(globalThis, { [start]: noting });
}
afterAll(() => {
  for (const clear of leftBehind) clear();
});
