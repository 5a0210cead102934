/*
 * Plays the camera pages in a browser, first on a recorder and then through the platform. Each
 * test logs in, opens the Cameras entry and waits until the canvases show video. The first goes on
 * to save in the list and in one camera's editor, then returns to the list.
 */
import { expect, test } from "vitest";
import {
  chooseVehicle,
  logInToPlatform,
  logInToRecorder,
  openEntry,
  openPage,
  startProduct,
} from "../../../test/browser.ts";
import { showsRoad } from "../../../test/video/pixels.ts";

test("from the cameras' live pictures to one camera and back: format and resolution are both kept", async () => {
  const { url, recorder } = await startProduct();
  const page = await openPage(url);
  await logInToRecorder(page);
  const tool = await openEntry(page, "Cameras");
  for (const ch of [1, 2, 3, 4]) await expect.poll(() => showsRoad(tool, `#canvasVideo_${ch}`)).toBe(true);
  await tool.getByText("NTSC").click();
  await tool.click("#confrimBtn");
  await tool.getByText("Setup succeeded").waitFor();

  await tool.getByRole("button", { name: "Camera 2" }).click();
  await expect.poll(() => showsRoad(tool, "#canvasVideo")).toBe(true);
  await expect.poll(() => [...recorder.streaming]).toEqual([2]);
  await tool.getByText("Enable").click();
  await tool.click("#confrimBtn");
  // Format 1 is the NTSC saved in the list, which the editor's save has to send along; 2#0 is the
  // second camera, switched off by the tap on Enable.
  await expect.poll(() => recorder.vehicle.query("$CAMERAMODE")).toMatch(/^\$CAMERAMODE,1,1#3:.*,2#0:/);

  await tool.click("#tab-return .van-nav-bar__left");
  await expect.poll(() => showsRoad(tool, "#canvasVideo_4")).toBe(true);
});

test("the cameras' pictures come through the platform too", async () => {
  const page = await openPage();
  await logInToPlatform(page);
  await chooseVehicle(page);
  const tool = await openEntry(page, "Cameras");
  for (const ch of [1, 4]) await expect.poll(() => showsRoad(tool, `#canvasVideo_${ch}`)).toBe(true);
});
