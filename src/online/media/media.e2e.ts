/*
 * Drives playback in a real browser against a started product: it finds yesterday's recording,
 * plays it, downloads it and plays the downloaded file. Success is judged by the pixels of the
 * picture. The steps build on each other, as the later ones use the list that the search left
 * open.
 */
import { expect, test } from "vitest";
import { openPage, startProduct } from "../../../test/browser.ts";
import { chooseVehicle, logInToPlatform, openEntry } from "../../../test/steps.ts";
import { showsRoad } from "../../../test/video/pixels.ts";

test("a recording of yesterday plays and ends with its window, and its download is a file that plays", async () => {
  const page = await openPage((await startProduct()).url);
  await logInToPlatform(page);
  await chooseVehicle(page);
  const online = await openEntry(page, "Playback", "home");
  const tap = (id: string) => online.click(`[id$="${id}"]`);
  await tap("video-btn-quickTime-5");
  await tap("video-btn-search");
  await tap("btn-play-0");
  await expect.poll(() => showsRoad(online, "#play:visible, [data-flv-host] canvas")).toBe(true);
  await tap("btn-revert-video");

  await tap("btn-download-0");
  const download = page.waitForEvent("download");
  await tap("PlayOption-btn-confirm");
  const chunks = await (await (await download).createReadStream()).toArray();
  await online.getByText("The video has been downloaded").waitFor();
  // The file's bytes are handed over as Base64 text and played from a data URL, which proves that
  // the download is a complete video by itself.
  await online.evaluate(async (file) => {
    const video = Object.assign(document.createElement("video"), {
      id: "file",
      muted: true,
      src: `data:video/mp4;base64,${file}`,
    });
    await document.body.appendChild(video).play();
  }, Buffer.concat(chunks).toString("base64"));
  await expect.poll(() => showsRoad(online, "#file")).toBe(true);

  const offer = page.waitForRequest(/\/webrtc\?/);
  await online.locator('[id$="btn-play-0"]').dispatchEvent("click"); // under the file's picture
  const status = new URL("/status", (await offer).url());
  const streams = async () => (await (await fetch(status)).json()).streams;
  expect(await streams()).toHaveLength(1);
  // Reloading gives the page no Back to handle, yet the stream has to end.
  await page.reload();
  await expect.poll(streams).toEqual([]);
});
