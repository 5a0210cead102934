// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage } from "../../../test/devicePage.ts";
import ImportExport from "./ImportExport.vue";

const status = () => document.querySelector("output")?.textContent ?? "";
const report = (code: number, text?: string) => Reflect.get(globalThis, "callJSResult_importAndExport")(code, text);
const exported = "The export was successful. The path is:/Documents/MDVR/file/";

test.each<[string, number[], string, string]>([
  ["Export", [200, 200, 201], exported, exported],
  ["Export", [200], "", "Export Failed"],
  ["Export", [202], "", "Export Failed"],
  ["Import", [202], "The import was successful.", "The import was successful."],
  ["Import", [205], "Import Failed", "Import Failed"],
  ["Import", [7], "Import Failed", "Import Failed"],
  ["Import", [200, 201], "", "Import Failed"],
])("%s with the reports %j says %j, and in the end %j", async (button, codes, atOnce, atLast) => {
  const page = await openDevicePage(ImportExport);
  await page.tap(`${button} Parameters`);
  for (const code of codes) report(code, "text");
  await page.pass(0);
  expect(status()).toBe(atOnce);
  await page.pass(20_000);
  expect(status()).toBe(atLast);
  expect(page.text().includes("Share")).toBe(codes.includes(201));
});

test("an import's result shows also after an export that broke off", async () => {
  const page = await openDevicePage(ImportExport);
  await page.tap("Export Parameters");
  report(200, "text");
  await page.tap("Import Parameters");
  report(202);
  await page.pass(0);
  expect(status()).toBe("The import was successful.");
});

test.each([
  ["$FACTORYRESET,Success;", "", "The factory reset was successful."],
  ["$FACTORYRESET,Fail;", "Setup failed", "Setup failed"],
  [null, "", "The device hasn't answered. It may be restarting with factory settings: check before you try again"],
])("a reset that is answered with %s", async (reply, early, atLast) => {
  const page = await openDevicePage(ImportExport, { commands: { $FACTORYRESET: { query: () => reply } } });
  for (const button of ["Cancel", "Confirm"]) {
    await page.tap("Restore to Factory Settings");
    await page.pass(500);
    await page.tap(button);
  }
  await page.pass(1900);
  expect([page.sent, status()]).toEqual([["$FACTORYRESET,3"], early]);
  await page.pass(13_200);
  expect(status()).toBe(atLast);
});
