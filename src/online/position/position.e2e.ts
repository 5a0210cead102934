/*
 * Drives the calibration page in a browser: it queries the recorder, taps the map, saves, and
 * queries again, so the tapped longitude has to survive the whole round trip.
 */
import { expect, test } from "vitest";
import { chooseVehicle, logInToPlatform, openEntry, openPage, startProduct } from "../../../test/browser.ts";

test("a point tapped on the map is saved in the recorder, and read back", async () => {
  const page = await openPage((await startProduct()).url);
  await logInToPlatform(page);
  await chooseVehicle(page);
  const frame = await openEntry(page, "Position calibration");
  const longitude = () => frame.inputValue("[id$=-inputLng]");
  await frame.click("#searchBtn");
  await frame.waitForSelector(".leaflet-marker-icon");
  const before = await longitude();
  await frame.click(".leaflet-container", { position: { x: 300, y: 100 } });
  await expect.poll(longitude).not.toBe(before);
  const tapped = await longitude();
  await frame.click("#confrimBtn");
  await frame.waitForSelector(".van-toast--success");
  // The field no longer holds the tapped value, so the second query can only match by fetching it
  // from the recorder.
  await frame.fill("[id$=-inputLng]", "");
  await frame.click("#searchBtn");
  await expect.poll(longitude).toBe(tapped);
});
