// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { useFakePhone } from "../../../../test/fakePhone.ts";
import { mounted } from "../../../../test/mounted.ts";
import { loadTexts } from "../../texts.ts";
import IpPopup from "./IpPopup.vue";

// The texts have to be loaded before the popup is mounted, since it is checked right after.
beforeEach(async () => {
  useFakePhone();
  await loadTexts("en");
});

test("A server of the built-in list brings its port", async () => {
  const onChange = vi.fn();
  const { tap, texts } = mounted(IpPopup, { onChange });
  await tap(".row button");
  expect(texts("li")).toHaveLength(7);
  await tap("li:last-child button");
  // The port stands in the address as well as in its own field; both must come from the one entry
  // tapped.
  expect(texts("output")).toEqual([expect.stringMatching(/:8080$/), "8080"]);
  // Address and port are reported together in a single call, so the parent never sees a new
  // address with an old port.
  expect(onChange).toHaveBeenCalledExactlyOnceWith({ ip: expect.stringMatching(/:8080$/), port: "8080" });
});
