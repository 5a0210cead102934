import { type Browser, chromium, type FrameLocator, type Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, beforeEach, expect, inject, test } from "vitest";
import { createUsers } from "../../sample/platform/users.ts";

const [{ userName, password } = { userName: "", password: "" }] = createUsers();
let browser: Browser;
let page: Page;

beforeAll(async () => {
  browser = await chromium.connect(inject("browser"));
});
afterAll(() => browser?.close());
beforeEach(async () => {
  page = await browser.newPage({ viewport: { width: 390, height: 844 }, locale: "en" });
});
afterEach(() => page.close());

/** To the platform that the login page offers. */
async function logIn() {
  await page.goto(inject("url"));
  await page.getByText("Internet").click();
  await page.getByPlaceholder("User name").fill(userName);
  await page.getByPlaceholder("Password").fill(password);
  await page.getByRole("button", { name: "Log in" }).click();
  await page.waitForSelector("#pages-home-index-btn-menu-0");
}

async function chooseVehicle(name: string) {
  await page.click("#pages-components-SearchInput-btn-search");
  await page.getByPlaceholder("Plate number, SN or device ID").fill(name);
  await page.getByRole("button", { name: "Search" }).click();
  await page.getByRole("button", { name }).click();
}

async function openDialUp(): Promise<FrameLocator> {
  await page.click("#src-views-operations-card-36");
  return page.frameLocator("iframe");
}

test("a vehicle's dial-up settings are changed through the platform, and kept", async () => {
  await logIn();
  await chooseVehicle("137 BMF 02");
  await page.locator(".van-tabbar-item", { hasText: "Operations" }).click();

  let tool = await openDialUp();
  await tool.getByText("137 BMF 02").waitFor();
  await tool.getByLabel("Access point").fill("fleet.test");
  await tool.getByRole("button", { name: "Save" }).click();
  await tool.getByText("Setup succeeded").waitFor();
  await tool.getByText("Return").click();
  await page.waitForSelector("iframe", { state: "detached" });

  tool = await openDialUp();
  await expect.poll(() => tool.getByLabel("Access point").inputValue()).toBe("fleet.test");
});

test("no password, session or token is logged, shown in the address bar or stored in the clear", async () => {
  const said: string[] = [];
  const received: string[] = [];
  page.on("console", (message) => said.push(message.text()));
  page.on("framenavigated", (frame) => frame === page.mainFrame() && said.push(frame.url()));
  page.on("response", async (reply) => received.push(String(await reply.body().catch(() => ""))));
  page.on("websocket", (socket) => socket.on("framereceived", ({ payload }) => received.push(String(payload))));

  await logIn();
  await chooseVehicle("137 BMF 02");
  await page.locator(".van-tabbar-item", { hasText: "Operations" }).click();
  const tool = await openDialUp();
  await tool.getByLabel("Access point").waitFor();
  said.push(page.url(), await page.evaluate(() => JSON.stringify([localStorage, sessionStorage])));
  expect(said.join()).toContain("print_log");

  // Every session and token of the sample platform is a UUID.
  const tokens = new Set(received.join().match(/[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}/g));
  expect(tokens.size).toBeGreaterThan(3);
  const found = [password, ...tokens].filter((secret) => said.some((text) => text.includes(secret)));
  expect(found).toEqual([]);
});
