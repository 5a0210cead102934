// @vitest-environment happy-dom
import { beforeAll, expect, test, vi } from "vitest";
import { setLanguage } from "../texts.ts";
import { isSupportFunction } from "./functionIds.ts";

// The refusal shows a translated toast, so a language is set first.
beforeAll(() => setLanguage("en"));

// Ids match whole: "31" isn't found in "311". An empty need is met by any function list, but a
// reply to another command is ignored.
test.each([
  [["311", "312"], "$SUPPORTFUNCTION,311,312,5;", 1],
  [["311", "399"], "$SUPPORTFUNCTION,311,312,5;", 0],
  [["31"], "$SUPPORTFUNCTION,311;", 0],
  [[], "$SUPPORTFUNCTION;", 1],
  [[], "$WEB3VERSION,TVK3.1.4;", 0],
])("a page that needs %o runs on %s %i times", (needed, reply, times) => {
  const action = vi.fn();
  isSupportFunction(needed, reply, action);
  expect(action).toHaveBeenCalledTimes(times);
});
