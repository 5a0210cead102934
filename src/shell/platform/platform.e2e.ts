/*
 * Drives the application in a browser against a sample platform, from the login to the tools that
 * open in an iframe. A new page is opened before each test; the last test uses a page with a
 * platform of its own, because it decides which requests get an answer.
 */
import type { FrameLocator, Page } from "playwright-core";
import { beforeEach, expect, inject, test } from "vitest";
import {
  chooseVehicle,
  logInToPlatform,
  openAddress,
  openEntry,
  openPage,
  pickPicture,
  pressBack,
} from "../../../test/browser.ts";
import { openPageWithPlatform } from "../../../test/ownPlatform.ts";
import { services } from "../../protocol/platform/services.ts";
import { createUsers } from "../../sample/platform/users.ts";
import { settings } from "../edition/settings.ts";
import en from "../texts/en.ts";

const password = createUsers()[0]?.password ?? "";
let page: Page;

beforeEach(async () => {
  page = await openPage();
});

/**
 * The frame locator is resolved anew at each action, so it finds whichever iframe is there at that
 * moment.
 */
async function openDialUp(): Promise<FrameLocator> {
  await page.click("#src-views-operations-card-36");
  return page.frameLocator("iframe");
}

test("a vehicle's dial-up settings are changed through the platform, and kept", async () => {
  await logInToPlatform(page);
  // Not the usual vehicle, whose settings other tests read.
  await chooseVehicle(page, "100 ADK 02");
  await page.locator(".van-tabbar-item", { hasText: "Operations" }).click();

  let tool = await openDialUp();
  await tool.getByLabel("Access point").fill("fleet.test");
  await tool.getByRole("button", { name: "Save" }).click();
  await tool.getByText("Setup succeeded").waitFor();
  await tool.getByText("Return").click();
  // Until the old iframe is gone, the next locator could still find it and read the typed value
  // instead of the stored one.
  await page.waitForSelector("iframe", { state: "detached" });

  tool = await openDialUp();
  // Polled, since the field may be there before its value has arrived.
  await expect.poll(() => tool.getByLabel("Access point").inputValue()).toBe("fleet.test");
});

test("no password, session or token is logged, part of an address or stored in the clear", async () => {
  // What the application gives away: console lines, frame addresses and, at the end, its storage.
  // The other list takes what the platform sends, from which the secrets are gathered. The
  // listeners stand before the login so that its replies are caught.
  const said: string[] = [];
  const received: string[] = [];
  page.on("console", (message) => said.push(message.text()));
  page.on("framenavigated", (frame) => said.push(frame.url()));
  // Some replies have no body to read, and a rejected promise must not end the test.
  page.on("response", async (reply) => received.push(String(await reply.body().catch(() => ""))));
  page.on("websocket", (socket) => socket.on("framereceived", ({ payload }) => received.push(String(payload))));

  await logInToPlatform(page);
  await chooseVehicle(page);
  await page.locator(".van-tabbar-item", { hasText: "Operations" }).click();
  const tool = await openDialUp();
  await tool.getByLabel("Access point").waitFor();
  // The log reaches the storage with a delay. Read earlier, the storage could lack the lines about
  // the tool's address.
  await page.waitForFunction(() => localStorage.storage_print_log?.includes("tool.html"));
  said.push(page.url(), await page.evaluate(() => JSON.stringify([localStorage, sessionStorage])));

  // Every session and token of the sample platform is a UUID.
  const tokens = () => new Set(received.join().match(/[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}/g));
  // At least four different ones must have come in; with none collected, the search below would
  // pass without testing anything.
  await expect.poll(() => tokens().size).toBeGreaterThan(3);
  // Keeps the secrets that occur in some text, so a failure shows which one leaked.
  const found = [password, ...tokens()].filter((secret) => said.some((text) => text.includes(secret)));
  expect(found).toEqual([]);
});

test("the test account and a jump link reach the sample platform as the default server", async () => {
  await page.fill("#src-views-login-input-wifiUsername", settings.testUsername);
  await page.fill("#src-views-login-input-wifiPassword", settings.testPassword);
  await page.click("[id$=btn-login]");
  await page.getByText(en.router.realLocation).waitFor();

  // The key is JSON and has to be encoded to survive as one query value.
  const key = encodeURIComponent(JSON.stringify({ code: "used up" }));
  const jump = await openPage(`${inject("url")}#/pages/jump/jump?key=${key}`);
  await jump.getByText(en.jump.errMsg3).waitFor();
});

test("beside forty requests and two uploads without an answer, a vehicle is found and its settings open", async () => {
  const { page, platform } = await openPageWithPlatform();
  const { url: lookup } = services.getDeviceDetail;
  const { url: upload } = services.uploadSingleChunkFile;
  // Two uploads and forty look-ups fill this list to 42. From then on look-ups are answered again,
  // so the one for the chosen vehicle gets through, while uploads go on hanging.
  const hanging: string[] = [];
  platform.onRequest = (path) => {
    const hangs = path === upload || (path === lookup && hanging.length < 42);
    if (hangs) hanging.push(path);
    // False leaves the request without an answer.
    return !hangs;
  };
  await page.goto(inject("url"));
  const favourites = platform.vehicles.slice(0, 40).map(({ id, deviceId }) => ({ id, deviceId }));
  // Storage belongs to the origin of the loaded page, so the favourites can be put there only
  // after goto.
  await page.evaluate((list) => localStorage.setItem("collectInfo", JSON.stringify(list)), favourites);
  await logInToPlatform(page);
  for (const uploads of [1, 2]) {
    await openAddress(page, "pages/apply/index");
    for (const button of ["open", "company-item-0", "order-item-0", "confirm"]) {
      await page.click(`#pages-components-Popup-btn-${button}`);
    }
    await pickPicture(page, "#src-views-apply-btn-upload-1");
    // Shows that this round's upload has started, and that no look-up was counted before it,
    // before the page is left.
    await expect.poll(() => hanging.length).toBe(uploads);
    await pressBack(page);
  }
  await page.click("#pages-components-SearchInput-btn-search");
  await page.click("#pages-search-index-btn-carCollect");
  // The two uploads plus one look-up for each of the forty favourites.
  await expect.poll(() => hanging.length).toBe(42);
  await pressBack(page);

  await chooseVehicle(page);
  const tool = await openEntry(page, "Mobile data");
  // A filled field shows that the settings arrived in spite of the 42 open requests.
  await expect.poll(() => tool.getByLabel("Access point").inputValue()).not.toBe("");
});
