/*
 * Walks through the product at phone size: from the shell's last tab into the online pages, which
 * live in an iframe, through the form for a new vehicle and back out to the shell. The fleet list
 * is opened twice, first to choose from it and then to leave it by the back key, which must return
 * to the form with its scroll position and choice kept.
 */
import { expect, test } from "vitest";
import { logInToPlatform, openPage, pressBack, startProduct } from "../../../test/browser.ts";

test("a vehicle is added from the shell, and the back key leads through the online pages first", async () => {
  const page = await openPage((await startProduct()).url, { viewport: { width: 390, height: 480 } });
  await logInToPlatform(page);
  await page.locator(".van-tabbar-item").last().click();
  await page.getByText("Add a vehicle").click();

  const online = page.frameLocator("iframe");
  const control = (id: string) => online.locator(`[id$="-btn-${id}"]`);
  // The mask of the start takes taps until the shell has spoken.
  await online.locator(".van-toast").waitFor({ state: "attached" });
  await control("selectOrgan").click();
  await control("fleetItem-0").click();
  await control("select-1").click();
  await control("inputDeviceId").fill("013900000001");
  await control("inputDeviceName").fill("777 NEW 02");
  await control("inputChannel").fill("4");

  const form = online.locator("main");
  // The listener can follow `scrollTo`, since a browser fires "scroll" later, when it renders. If
  // the form fitted the low viewport, nothing would scroll and this would wait for ever.
  await form.evaluate((main) => {
    main.scrollTo(0, 20);
    return new Promise((resolve) => main.addEventListener("scroll", resolve, { once: true })); // the page has noted it
  });
  // A real `click()` would first scroll the control into view and so change the 20 that is checked
  // below.
  await control("selectOrgan").dispatchEvent("click");
  await control("fleetItem-0").waitFor();
  await pressBack(page);
  await expect.poll(() => form.evaluate(({ scrollTop }) => scrollTop)).toBe(20);
  expect(await control("selectOrgan").textContent()).toBe("Almaty city buses");
  await control("confirm").click();
  await online.getByText("Vehicle added").waitFor();

  await online.getByText("Back").click();
  await page.waitForSelector("iframe", { state: "detached" });
  await page.getByText("Add a vehicle").waitFor();
});
