// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { readUserAgent } from "./browser.ts";

test.each([
  [
    "Mozilla/5.0 (Linux; Android 13; Pixel 7) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120 Mobile",
    ["webKit", "mobile", "android", "webApp"],
  ],
  [
    "Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Safari/604.1",
    ["webKit", "mobile", "ios", "iPhone"],
  ],
  ["Mozilla/5.0 (X11; Linux x86_64; rv:120.0) Gecko/20100101 Firefox/120.0", ["gecko", "android", "webApp"]],
])("%s", (text, flags) => {
  const found = Object.entries(readUserAgent(text)).filter(([, isSet]) => isSet);
  expect(found.map(([flag]) => flag)).toEqual(flags);
});
