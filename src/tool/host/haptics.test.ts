// @vitest-environment happy-dom
// @vitest-environment-options { "url": "http://localhost/tool.html?la=en&appType=1&haptic=1&themeColor=#2979ff" }
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createApp, h } from "vue";
import { insidePage } from "../../ui/phone.ts";
import { haptic, installClickHaptic, isHapticEnabled, setHapticEnabled } from "./haptics.ts";

const post = vi.spyOn(insidePage, "postMessage").mockImplementation(() => {});
beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
});
afterEach(() => {
  vi.useRealTimers();
});

test("taps on controls vibrate, and nothing else does", () => {
  installClickHaptic();
  const page = () =>
    h("main", [
      h("button", { id: "control", onClick: () => {} }, [h("b", { id: "inside" })]),
      h("p", { id: "text" }),
      h("div", { "data-no-haptic": "" }, [h("button", { id: "quiet", onClick: () => {} })]),
    ]);
  createApp(page).mount(document.body.appendChild(document.createElement("div")));
  const tap = (id: string) => {
    vi.advanceTimersByTime(60);
    post.mockClear();
    document.getElementById(id)?.click();
    return post.mock.calls.map(([{ data }]) => data);
  };
  expect(tap("inside")).toEqual([{ code: 70018 }]);
  expect(tap("text")).toEqual([]);
  expect(tap("quiet")).toEqual([]);
});

test("two vibrations are 60 ms apart, and the switch that the shell pushes wins", () => {
  vi.advanceTimersByTime(1000);
  post.mockClear();
  haptic();
  vi.advanceTimersByTime(59);
  haptic();
  expect(post).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(1);
  haptic();
  expect(post).toHaveBeenCalledTimes(2);
  setHapticEnabled(false);
  expect(isHapticEnabled()).toBe(false);
});
