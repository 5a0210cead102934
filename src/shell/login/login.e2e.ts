/*
 * Drives the login page in a real browser with a Russian locale, so the elements are found by
 * their Russian texts. One test works the mode switch with clicks and mouse drags; the other goes
 * from a login to the recorder through the menus and back out again. Each test gets a page of its
 * own, but the steps within a test build on the state that the step before has left.
 */
import type { Page } from "playwright-core";
import { beforeEach, expect, inject, test } from "vitest";
import { openPage } from "../../../test/browser.ts";

let page: Page;

beforeEach(async () => {
  page = await openPage(inject("url"), { locale: "ru-RU" });
});

const titles = (selector: string) => page.locator(selector).allInnerTexts();

test("the mode switch takes the side that is tapped, and follows a finger that drags it to the nearer end", async () => {
  const track = page.getByRole("switch");
  const isRight = () => track.getAttribute("aria-checked");
  const tap = async (side: "first" | "last") => {
    // The handle is a span in the track too, so it is left out to get at the labels of the two
    // sides.
    await track.locator("span:not(.handle)")[side]().click();
    return isRight();
  };
  // Drags along the middle of the track; `from` and `to` are fractions of its width.
  const drag = async (from: number, to: number) => {
    const { x, y, width, height } = (await track.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
    await page.mouse.move(x + from * width, y + height / 2);
    await page.mouse.down();
    await page.mouse.move(x + to * width, y + height / 2, { steps: 3 });
    await page.mouse.up();
    return isRight();
  };
  expect([await tap("first"), await tap("last"), await tap("last")]).toEqual(["false", "true", "true"]);
  // Moving by 0.24 of the width falls back to the old side, moving by 0.26 goes across. The order
  // matters: the first drag has to leave the switch on the right for the second, and the second on
  // the left for the next line.
  expect([await drag(0.9, 0.66), await drag(0.9, 0.64)]).toEqual(["true", "false"]);
  expect([await drag(0.1, 0.34), await drag(0.1, 0.36), await tap("first")]).toEqual(["false", "true", "false"]);
});

test("a login to the recorder opens the menus, with what the recorder can do, in the user's language", async () => {
  // Nothing is typed: the form already holds the recorder's user and password, and Enter submits
  // it.
  await page.getByPlaceholder("Пароль").press("Enter");
  await page.waitForSelector("#pages-home-index-btn-menu-0");
  expect(await titles("[id^=pages-home-index-lang-menu-title]")).toEqual([
    "Мастер настройки",
    "Видео онлайн",
    "Архив видео",
    "Импорт и экспорт",
  ]);

  await page.locator(".van-tabbar-item", { hasText: "Функции" }).click();
  // Without the recorder's answer every function of the table would stand here, 340 among them.
  await page.waitForSelector("#src-views-operations-card-340", { state: "detached" });
  await page.waitForSelector("#src-views-operations-card-117_2");
  expect(await titles("h2")).toContain("Калибровка");

  await page.locator(".van-tabbar-item", { hasText: "Аккаунт" }).click();
  await page.getByRole("button", { name: "Выйти из аккаунта" }).click();
  await page.getByRole("dialog").waitFor();
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: "Войти" }).waitFor();
});
