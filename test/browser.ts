import { type BrowserContextOptions, chromium, type Frame, type Page } from "playwright-core";
import { inject, onTestFinished } from "vitest";
import { createUsers } from "../src/sample/platform/users.ts";
import { startSampleRecorder } from "../src/sample/recorder/recorder.ts";
import { ownLoopbackAddress, runProduct } from "./product.ts";

/** How long one step may take on a busy machine, in ms. */
const PATIENCE = 90_000;

/**
 * A product with a sample recorder, a sample platform and files that no other test touches, until the test ends. For
 * tests that open a recorder's video, cut its link, or change what others read.
 */
export async function startProduct(settings: Record<string, string> = {}) {
  const host = ownLoopbackAddress();
  const recorder = await startSampleRecorder({ host });
  onTestFinished(() => recorder.stop());
  const { url, files, stop } = await runProduct({ RECORDER: `${host}:${recorder.port}`, ...settings });
  onTestFinished(stop);
  return { url, files, recorder };
}

/** A page of a phone's size with empty storage, until the test ends. Without an address it shows the shared product. */
export async function openPage(url = inject("url"), options: BrowserContextOptions = {}): Promise<Page> {
  const browser = await chromium.connect(inject("browser"));
  onTestFinished(() => browser.close());
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, locale: "en", ...options });
  page.setDefaultTimeout(PATIENCE);
  await page.goto(url);
  return page;
}

const home = (page: Page) => page.waitForSelector("#pages-home-index-btn-menu-0");

export async function logInToRecorder(page: Page) {
  await page.click("[id$=btn-login]");
  await home(page);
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
  await page.getByPlaceholder("Plate number, SN or device ID").fill(name);
  await page.getByRole("button", { name: "Search" }).click();
  await page.getByRole("button", { name }).click();
}

/** Opens an entry of the home page or of the operations by its title, and gives the web application that shows it. */
export async function openEntry(page: Page, title: string, tab: "home" | "operations" = "operations"): Promise<Frame> {
  await page
    .locator(".van-tabbar-item")
    .nth(tab === "home" ? 0 : 1)
    .click();
  await page.getByText(title, { exact: true }).filter({ visible: true }).first().click();
  const frame = (await (await page.waitForSelector("iframe")).contentFrame()) as Frame;
  await frame.waitForSelector("#app *", { state: "attached" });
  return frame;
}
