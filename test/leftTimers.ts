import { afterAll } from "vitest";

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
