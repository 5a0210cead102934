// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from "vitest";

/**
 * The same key as in the module: a new version there must be followed here, or the stored records
 * of the cases go unread.
 */
const KEY = "h265.decodeProbe:v2";

/** An answer that is `undefined` stands for a question that fails. */
test.each([
  ["a yes after a failure", [undefined, true], "", "", "supported", 2],
  ["a no outweighs the video element", [undefined, false, undefined], "maybe", "", "unsupported", 3],
  ["without an answer the video element decides", [], "maybe", "", "supported", 3],
  ["nobody knows", [], "", "", "unknown", 3],
  ["this browser's record spares the questions", [false], "", "mine", "supported", 0],
  ["another browser's record doesn't count", [false], "", "other", "unsupported", 3],
] as const)("%s", async (_, answers, canPlay, ua, state, questions) => {
  // The module keeps its result in variables, so each case needs it loaded anew.
  vi.resetModules();
  onTestFinished(() => void vi.unstubAllGlobals());
  const left = [...answers];
  const decodingInfo = vi.fn(async () => {
    // Once the answers are used up, `shift` gives `undefined`, so an empty list makes each
    // question fail.
    const supported = left.shift();
    if (supported === undefined) throw new TypeError("Unknown type");
    return { supported };
  });
  vi.stubGlobal("navigator", { userAgent: "mine", mediaCapabilities: { decodingInfo } });
  vi.spyOn(HTMLVideoElement.prototype, "canPlayType").mockReturnValue(canPlay);
  // The lone brace can't be parsed, which must count as no record and not end the probe.
  sessionStorage.setItem(KEY, ua ? JSON.stringify({ ua, result: "supported" }) : "{");

  const { probeH265Decode, h265Knowledge } = await import("./h265Probe.ts");
  // Both calls must share one probe: three questions are counted, not six.
  await Promise.all([probeH265Decode(), probeH265Decode()]);
  expect([h265Knowledge().state, decodingInfo.mock.calls.length]).toEqual([state, questions]);
  expect(sessionStorage.getItem(KEY)?.includes("mine")).toBe(state === "supported");
});
