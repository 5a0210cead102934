/*
 * Walks through the embedded pages in a real browser as one journey, in which each stage builds on
 * the one before. The vehicle picked on the live map must still be the chosen one when track
 * playback opens. `frame` is replaced at that point, and the helpers read it at each call, so they
 * follow to the new page. Every host asked for on the way is gathered and checked at the end.
 */
import { expect, test } from "vitest";
import { chooseVehicle, logInToPlatform, openEntry, openPage } from "../../../test/browser.ts";

test("from the menu to a vehicle's position, on to another vehicle, and along its track", async () => {
  const page = await openPage();
  const hosts = new Set<string>();
  page.on("request", (request) => hosts.add(new URL(request.url()).hostname));
  await logInToPlatform(page);
  await chooseVehicle(page);

  let frame = await openEntry(page, "Live position", "home");
  const byId = (end: string) => frame.locator(`[id$="${end}"]`);
  /** An address has two seconds to come, which a busy machine may exceed. The next taps ask anew. */
  const hasAddress = (cell: string, ...taps: string[]) =>
    expect.poll(async () => {
      for (const tap of taps) await byId(tap).first().click();
      const address = byId(cell).getByText("Street, Almaty");
      // A wait that runs out becomes false instead of an error, so the poll goes on and taps
      // again.
      return address.waitFor({ timeout: 4000 }).then(
        () => true,
        () => false,
      );
    });
  await frame.waitForSelector(".leaflet-marker-icon");
  await frame.waitForSelector(".leaflet-tile-loaded");
  await byId("-btn-select-deviceName").click();
  await frame.getByText("Almaty city buses").click();
  await frame.getByText("100 ADK 02").click();
  await byId("rtl-btn-toggle").click();
  const box = async (selector: string) => (await frame.locator(selector).boundingBox()) ?? { y: 0, height: 0 };
  await expect
    .poll(async () => {
      // The marker's lower edge has to end above the sheet's top, or the opened sheet would cover
      // the vehicle. It is polled because the map may still be moving.
      const [vehicle, sheet] = await Promise.all([box(".leaflet-marker-icon"), box("[id$=btn-actionSheet]")]);
      return vehicle.y + vehicle.height < sheet.y;
    })
    .toBe(true);
  await byId("-btn-terminalStatus").click();
  await byId("-statusInfo-lang-deviceName").getByText("100 ADK 02").waitFor();
  await hasAddress("-statusInfo-lang-location", "-statusInfo-lang-location").toBe(true);
  await frame.getByRole("button", { name: "Close" }).click();
  await frame.click(".van-nav-bar__left");
  // The first iframe has to be gone before the next entry opens, so that the two can't be
  // confused.
  await page.locator("iframe").waitFor({ state: "detached" });

  // The track needs no tiles.
  await page.route("**/tiles/**", (route) => route.abort());
  frame = await openEntry(page, "Track playback", "home");
  await byId("-btn-selectDevice").getByText("100 ADK 02").waitFor();
  await byId("-btn-quickTime-5").click();
  await byId("trackPlay-btn-search").click();
  await frame.waitForSelector(".leaflet-overlay-pane canvas");
  // The slider reads like "3 / 1200", of which `parseInt` takes the 3.
  const position = async () => Number.parseInt(await byId("-btn-slider").innerText(), 10);
  await byId("-btn-play").click();
  await expect.poll(position).toBeGreaterThan(2);
  // Stopping puts the position back to 1, so a higher one afterwards comes from the click on the
  // marker.
  await byId("-btn-stop").click();
  await frame.locator(".leaflet-marker-icon.leaflet-interactive").last().dispatchEvent("click");
  await expect.poll(position).toBeGreaterThan(1);

  await hasAddress("-allInfo-lang-end", "-map-lang-alarm", "-map-lang-speed").toBe(true);
  await frame.waitForSelector(".uplot canvas");
  // Data and blob URLs have an empty host name, which is why "" is allowed beside the local ones.
  expect([...hosts].filter((host) => !["", "localhost", "127.0.0.1"].includes(host))).toEqual([]);
});
