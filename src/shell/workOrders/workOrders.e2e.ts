/*
 * Takes one vehicle through the running product in a browser, from the search tree to a filed,
 * edited and deleted work order. The steps build on each other: the plate is starred first, then
 * typed into the request, and the edit renames it, so later steps look for the ticket under the
 * new plate.
 */
import { expect, test } from "vitest";
import { openPage, startProduct } from "../../../test/browser.ts";
import { logInToPlatform, openAddress, pickPicture } from "../../../test/steps.ts";

test("an installer finds a vehicle in the tree, keeps it, and files, edits and deletes its work order", async () => {
  const page = await openPage((await startProduct()).url);
  const plate = "137 BMF 02";
  await logInToPlatform(page);

  await page.click("#pages-components-SearchInput-btn-search");
  await page.getByRole("button", { name: "Almaty city buses" }).click();
  const vehicle = page.locator(".node-row", { hasText: plate });
  await vehicle.locator("[id*=btn-star]").click();
  await vehicle.locator("[id*=carTree-item]").click();
  await page.locator("#pages-components-SearchInput-lang-car-name", { hasText: plate }).waitFor();
  await page.click("#pages-components-SearchInput-btn-search");
  await page.click("#pages-search-index-btn-carCollect");
  expect(await page.innerText("#pages-search-modules-carCollect-lang-device-name-0")).toBe(plate);

  const apply = "#src-views-apply-";
  await openAddress(page, "pages/apply/index");
  await page.fill(`${apply}input-sn`, "CM02405091000000");
  await page.fill(`${apply}input-deviceName`, plate);
  for (const button of ["open", "company-item-0", "order-item-0", "confirm"]) {
    await page.click(`#pages-components-Popup-btn-${button}`);
  }
  await page.fill(`${apply}input-module-0`, "Under the seat");
  // A text file is refused with a message first; the same slot must then still take a real
  // picture.
  await pickPicture(page, `${apply}btn-upload-1`, "README.md");
  await page.getByText("Picture 1 could not be uploaded").waitFor();
  await pickPicture(page, `${apply}btn-upload-1`);
  await page.waitForSelector(`${apply}img-uploaded-1-0`);
  await page.click(`${apply}btn-submit`);

  // Playwright leaves the filter out for an empty text, so ticket("") finds the tickets of any
  // plate.
  const ticket = (plateNumber: string) => page.locator("[id*=orderList-view-item]", { hasText: plateNumber });
  const update = "#src-views-workorderUpdate-";
  await ticket(plate).getByRole("button", { name: "Edit" }).click();
  expect(await page.inputValue(`${update}input-module-0`)).toBe("Under the seat");
  await page.fill(`${update}input-plateNumber`, "138 BMF 02");
  await page.click(`${update}btn-save`);

  await ticket("138 BMF 02").locator("[id*=btn-detail]").click();
  const picture = page.locator("#src-views-workorder-see-btn-previewImage-1-0 img");
  // decode() rejects unless the image data has arrived and is readable, which an img element alone
  // wouldn't prove.
  await picture.evaluate((image: HTMLImageElement) => image.decode());
  await page.goBack();

  await page.getByRole("tab", { name: "In review (1)" }).click();
  await ticket("138 BMF 02").getByRole("button", { name: "Delete" }).click();
  await page.getByRole("dialog").getByRole("button").last().click();
  // count() below doesn't wait, so the tab has to reach 0 first.
  await page.getByRole("tab", { name: "In review (0)" }).waitFor();
  expect(await ticket("").count()).toBe(0);
});
