/*
 * Checks that the sample platform's address is read only from the cookie named after the page's
 * own port.
 */
import { afterEach, expect, test, vi } from "vitest";
import { samplePlatform } from "./samplePlatform.ts";

afterEach(() => {
  vi.unstubAllGlobals();
});

test.each([
  ["a=1; platform-8080=127.0.0.1:8337", { ip: "127.0.0.1", port: "8337" }],
  ["x-platform-8080=10.0.0.1:80", {}],
])("of the cookies %j only the one with the exact name counts", (cookie, found) => {
  // Stubs stand in for the browser's globals.
  vi.stubGlobal("document", { cookie });
  vi.stubGlobal("location", { port: "8080" });
  expect(samplePlatform()).toEqual(found);
});
