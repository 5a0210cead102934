/*
 * Checks that an address is split into path and query even where values hold raw separators or
 * stray percent signs.
 */
import { expect, test } from "vitest";
import { parseAddress } from "./address.ts";

test.each([
  ["/pages/home/index", "pages/home/index", {}],
  ["/x?path=Text@$GET#2 a&type=single", "x", { path: "Text@$GET#2 a", type: "single" }],
  ["/x?path=100%@50%25&url=a?b=c", "x", { path: "100%@50%", url: "a?b=c" }],
  [`/x?key=${encodeURIComponent('{"code":"a&b=%41"}')}`, "x", { key: '{"code":"a&b=%41"}' }],
])("%s", (address, path, query) => {
  expect(parseAddress(address)).toEqual({ path, query });
});
