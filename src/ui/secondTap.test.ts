// @vitest-environment happy-dom
import { Stepper } from "vant";
import { expect, test, vi } from "vitest";
import { mounted } from "../../test/mounted.ts";
import { installSecondTapGuard } from "./secondTap.ts";

test("a stepper that the first tap has brought doesn't count on by itself after the second one", async () => {
  installSecondTapGuard();
  const taken: unknown[] = [];
  const { find } = mounted(Stepper, {
    modelValue: 15,
    "onUpdate:modelValue": (minutes: unknown) => taken.push(minutes),
  });
  // A count of 1 makes this a tap; the guard passes over clicks with 0, which come from keys.
  document.body.dispatchEvent(new MouseEvent("click", { detail: 1 }));
  Object.assign(window.lastTap ?? {}, { time: Number.MAX_VALUE });
  const minus = find(".van-stepper__minus");
  // Marks the slip, for which the guard then holds back the touches.
  minus.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  for (const type of ["touchstart", "touchend"]) {
    const finger = { clientX: 0, clientY: 0 } as Touch;
    minus.dispatchEvent(new TouchEvent(type, { bubbles: true, changedTouches: [finger] }));
  }
  // Time enough for a long press to count, had the Stepper heard the finger come down but not
  // leave.
  await vi.advanceTimersByTimeAsync(5000);
  expect(taken).toEqual([]);
});
