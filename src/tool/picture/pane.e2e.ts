/*
 * Drives the tool in a browser, from the platform's login through the choice of a vehicle to its
 * reversing camera, and polls the canvas until the decoded picture shows the road.
 */
import { expect, test } from "vitest";
import { chooseVehicle, logInToPlatform, openEntry, openPage } from "../../../test/browser.ts";
import { showsRoad } from "../../../test/video/pixels.ts";

test("the pane shows a camera through the platform's media server", async () => {
  const page = await openPage();
  await logInToPlatform(page);
  await chooseVehicle(page);
  const tool = await openEntry(page, "Reversing camera");
  await tool.getByText("Passage 4").waitFor();
  await tool.getByRole("button", { name: "Set area" }).click();
  await expect.poll(() => showsRoad(tool, "#canvasVideo")).toBe(true);
});
