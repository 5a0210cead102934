import type { Frame, Locator, Page } from "playwright-core";
import { createUsers } from "../src/sample/platform/users.ts";

// A user's ways through the shell, for browser tests and benchmarks.

const home = (page: Page) => page.waitForSelector("#pages-home-index-btn-menu-0");

export async function logInToRecorder(page: Page) {
  await page.click("[id$=btn-login]");
  await home(page);
}

/** The product will take this platform for its default server. */
export function takePlatform(page: Page, { port }: { port: number }) {
  // The pages learn the sample platform's address from a cookie.
  return page.addInitScript((port) => {
    Object.defineProperty(document, "cookie", { value: `platform-${location.port}=127.0.0.1:${port}` });
  }, port);
}

/** To the sample platform, in English. */
export async function logInToPlatform(page: Page, userName = "manager") {
  const password = createUsers().find((user) => user.userName === userName)?.password ?? "";
  await page.getByText("Internet").click();
  await page.getByPlaceholder("User name").fill(userName);
  await page.getByPlaceholder("Password").fill(password);
  await page.getByRole("button", { name: "Log in" }).click();
  await home(page);
}

export async function chooseVehicle(page: Page, name = "137 BMF 02") {
  await page.click("#pages-components-SearchInput-btn-search");
  await page.click("#pages-search-index-btn-carSearch");
  await page.fill("#src-views-carSearch-input-search", name);
  await page.click("#src-views-carSearch-btn-submit");
  await page.locator("[id^=src-views-carSearch-list-device-]", { hasText: name }).click();
}

/** The two ways to a recorder, for a test that takes each. */
export const bothWays: [name: string, logIn: (page: Page) => Promise<void>][] = [
  ["over Wi-Fi", logInToRecorder],
  ["through the platform", (page) => logInToPlatform(page).then(() => chooseVehicle(page))],
];

/** Opens an entry of the home page or of the operations by its title, and gives the web application that shows it. */
export async function openEntry(page: Page, title: string, tab: "home" | "operations" = "operations"): Promise<Frame> {
  await page
    .locator(".van-tabbar-item")
    .nth(tab === "home" ? 0 : 1)
    .click();
  return openControl(page.getByText(title, { exact: true }).filter({ visible: true }).first());
}

/** Selects the entries of each menu. */
export const MENUS = { home: "[id^=pages-home-index-btn-menu-]", operations: "[id^=src-views-operations-card-]" };

/** Taps a control of the shell that opens a web application, and gives that. */
export async function openControl(control: Locator): Promise<Frame> {
  await control.click();
  const frame = (await (await control.page().waitForSelector("iframe")).contentFrame()) as Frame;
  await frame.waitForSelector("#app *", { state: "attached" });
  return frame;
}

/** The phone's back key. After each press the shell returns to its upper history entry, and only then takes another. */
export async function pressBack(page: Page) {
  await page.waitForFunction(() => history.state === "upper");
  await page.evaluate(() => history.back());
}

/** Leaves a web application from its first page. */
export async function leaveEntry(page: Page) {
  await pressBack(page);
  await page.locator("iframe").waitFor({ state: "detached" });
}

/** Firefox is about to leave the page, which stays after all. */
export async function almostLeave(page: Page) {
  // A frame without an address holds a video's connection, and goes when the first window is left.
  const windows = page.frames().filter((frame) => frame.url().startsWith("http"));
  for (const frame of windows)
    await frame.evaluate(() => {
      Object.defineProperty(navigator, "userAgent", { value: "Firefox/153.0" });
      dispatchEvent(new Event("beforeunload"));
    });
}

/** Opens a page of the shell by its address, such as "pages/apply/index". The session stays. */
export async function openAddress(page: Page, address: string) {
  await page.evaluate((hash) => {
    location.hash = hash;
  }, address);
}

/** Taps a control that asks for a picture, and picks one from the album. */
export async function pickPicture(page: Page, control: string, file = "src/sample/recorder/pictures/camera1.jpg") {
  await page.click(control);
  const chooser = page.waitForEvent("filechooser");
  await page.getByText("Choose from the album").click();
  await (await chooser).setFiles(file);
}
