/*
 * Walks through the driver form in a browser page: log in, fill in the texts, take company and
 * fleet from the tree, add a photo and submit.
 */
import { expect, test } from "vitest";
import { openPage } from "../../../test/browser.ts";
import { logInToPlatform, openAddress, pickPicture } from "../../../test/steps.ts";

test("a driver is created with a company and a fleet from the tree, and a photo", async () => {
  const id = "#src-pagesE-views-photo-index-";
  const tree = "#pagesE-views-CarSelect-CarTreeSelect-";
  const page = await openPage();
  const fleet = page.locator(".node-row", { hasText: "School buses" });
  await logInToPlatform(page);
  await openAddress(page, "pagesE/views/photo/index");
  for (const field of ["name", "idCard", "driverLicense", "qualification"]) await page.fill(`${id}input-${field}`, "1");

  await page.click(`${id}btn-companySelect`);
  await fleet.locator("[id*=btn-selectCompany]").click();
  await page.click(`${id}btn-deviceSelect`);
  await fleet.locator("label").click();
  // Confirming waits until the tree has counted the fleet's 24 vehicles. The form later shows one
  // of them and "+23".
  await page.locator(`${tree}container-countValue`, { hasText: "24" }).waitFor();
  await page.click(`${tree}btn-confirm`);
  // A text file is picked first to bring the upload's failure message. The form must survive this
  // and take a real picture next.
  await pickPicture(page, `${id}btn-addPhoto`, "README.md");
  await page.getByText("The picture could not be uploaded").waitFor();
  await pickPicture(page, `${id}btn-addPhoto`);
  await page.waitForSelector(`${id}view-photoItem-0`);
  expect(await page.innerText(`${id}view-form`)).toMatch(/School buses.*\d \+23/s);

  await page.click(`${id}btn-submit`);
  await page.getByText("Driver added").waitFor();
});
