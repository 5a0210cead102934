/*
 * Drives the setting pages in a browser, on a recorder that is logged in to afresh before each
 * test. The outer page holds the menu and its cards, the iframe the opened tool, so each click has
 * to go to the right one. Covered are a saved field, mouse drags and the guided setup.
 */
import type { FrameLocator, Page } from "playwright-core";
import { beforeEach, expect, test } from "vitest";
import { logInToRecorder, openPage } from "../../../test/browser.ts";

let page: Page;
let tool: FrameLocator;

beforeEach(async () => {
  page = await openPage();
  tool = page.frameLocator("iframe");
  await logInToRecorder(page);
});

const accessPoint = () => tool.getByLabel("Access point");
const back = () => tool.locator("#tab-return .van-nav-bar__left").click();

test("a changed setting is kept by the recorder, and a password shows as dots", async () => {
  const openMobileData = () => page.locator("#src-views-operations-card-36").click();
  await page.getByText("Operations").click();
  await openMobileData();
  await accessPoint().fill("yard.apn");
  await tool.getByRole("button", { name: "Save" }).click();
  await tool.getByText("Setup succeeded").waitFor();
  const look = (field: Element) => getComputedStyle(field).getPropertyValue("-webkit-text-security");
  expect(await tool.getByLabel("Password").evaluate(look)).toBe("disc");

  // Opening the page anew shows what was stored; a value that had only stayed in the form wouldn't
  // pass.
  await back();
  await openMobileData();
  await expect.poll(() => accessPoint().inputValue()).toBe("yard.apn");
  await back();
});

test("a mouse drags a picker, and its wheel turns it", async () => {
  await page.getByText("Operations").click();
  await page.locator("#src-views-operations-card-62_1").click();
  await tool.getByText("Server 2").click();
  await tool.locator("#src-views-ServeInfo-btn-areaType").click();
  const selected = tool.locator("#ServeInfo-Picker3 .van-picker-column__item--selected");
  await selected.filter({ hasText: "Guangdong" }).hover();
  const { x = 0, y = 0 } = (await selected.boundingBox()) ?? {};
  await page.mouse.down();
  // The pointer goes 200 px up and drifts sideways, in five steps, so that the picker sees moves
  // between press and release.
  await page.mouse.move(x + 195, y - 200, { steps: 5 });
  await page.mouse.up();
  await selected.filter({ hasText: "Tianjin" }).hover();
  await page.mouse.wheel(0, -100);
  await selected.filter({ hasText: "Shanxi" }).waitFor();
});

test("a mouse drags a slider", async () => {
  await page.getByText("Operations").click();
  await page.locator("#src-views-operations-card-10").click();
  const knob = tool.locator(".van-slider:not(.van-slider--disabled) [role=slider]").first();
  await knob.hover();
  const { y = 0, height = 0 } = (await knob.boundingBox()) ?? {};
  await page.mouse.down();
  // The page's left edge is as far as the knob can be pulled, so the value has to end at the
  // slider's minimum.
  await page.mouse.move(0, y + height / 2, { steps: 5 });
  await page.mouse.up();
  await expect.poll(() => knob.getAttribute("aria-valuenow")).toBe(await knob.getAttribute("aria-valuemin"));
});

test("the guided setup leads over its eight steps and back to the menu", async () => {
  await page.getByText("Home").click();
  await page.getByText("Guided setup").click();
  const next = tool.locator("#nextBtn");
  // Seven clicks lead from the first step to the eighth, which has no next button.
  for (let step = 1; step < 8; step++) {
    await tool.locator("main .van-cell").first().waitFor();
    // Each step is a page of its own, with a bar of its own.
    const bar = await next.elementHandle();
    await next.click();
    // The locator would match the next page's button too. The handle stays with the old one, so
    // the loop can't go on before that page is gone.
    await bar?.waitForElementState("hidden");
  }
  await tool.locator("#src-views-DSM1-btn-bsd1").waitFor();
  expect(await next.count()).toBe(0);
  await tool.getByRole("button", { name: "Exit wizard" }).click();
  await tool.getByRole("button", { name: "Confirm" }).click();
  await page.getByText("Guided setup").waitFor();
});
