// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { pictures } from "./pictures.ts";

// The first choice gets no event, so its promise stays pending and its input goes only when the
// second call begins; `cancel` then rejects the second and empties the page.
test("a file input stands in the page, unseen, until its choice ends; one whose end is never told goes with the next", async () => {
  const inputs = () => [...document.querySelectorAll("input")];
  pictures.chooseImage({});
  const choice = pictures.chooseImage({});
  expect(inputs()).toMatchObject([{ type: "file", hidden: true }]);
  inputs()[0]?.dispatchEvent(new Event("cancel"));
  await expect(choice).rejects.toEqual({ errMsg: "chooseImage:fail cancel" });
  expect(inputs()).toEqual([]);
});
