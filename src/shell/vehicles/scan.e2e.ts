/*
 * Plays one scan through the running site: a Code 128 label is drawn in memory, handed to the
 * page's file chooser, and the vehicle name that then shows is compared. The requests noted on the
 * way tell when the bar code reader is fetched, and from which origin.
 */
import { readFile } from "node:fs/promises";
import { expect, test } from "vitest";
import { prepareZXingModule, writeBarcode } from "zxing-wasm/writer";
import { openPage } from "../../../test/browser.ts";
import { logInToPlatform } from "../../../test/steps.ts";

test("a bar code from the album chooses its vehicle; the reader comes only then, and from here", async () => {
  const module = await readFile("node_modules/zxing-wasm/dist/writer/zxing_writer.wasm");
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(module).buffer } });
  const { image } = await writeBarcode("X5PRO249100791901A7C", { format: "Code128", scale: 3 });
  const buffer = Buffer.from(await (image as Blob).arrayBuffer());

  const page = await openPage();
  const readers: string[] = [];
  // Listens from before the login, so that a reader loaded too early would be noted as well.
  page.on("request", (request) => request.url().includes("zxing") && readers.push(new URL(request.url()).origin));
  await logInToPlatform(page);
  await page.click("#pages-components-SearchInput-btn-qrcode");
  expect(readers).toEqual([]);

  // The wait for the chooser has to begin before the tap, or its event could pass unheard.
  const [album] = await Promise.all([
    page.waitForEvent("filechooser"),
    page.getByText("Choose from the album").click(),
  ]);
  await album.setFiles({ name: "label.png", mimeType: "image/png", buffer });
  expect(await page.textContent("#pages-components-SearchInput-lang-car-name")).toBe("137 BMF 02");
  expect(readers).toEqual([new URL(page.url()).origin]);
});
