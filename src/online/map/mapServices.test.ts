// @vitest-environment happy-dom
import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { useOnlineAppStore } from "../host/appStore.ts";
import { tileSourcesOf } from "../host/tileSources.ts";
import { useOnlineUserStore } from "../host/userStore.ts";
import { chosenTileSource } from "./mapServices.ts";
import { reverseGeocode } from "./reverseGeocode.ts";

// Fresh stores for each test, so that an ip, map key or locale set in one doesn't reach the next.
beforeEach(() => void setActivePinia(createPinia()));

test("hosts and keys are settings, and a source without a host shows OpenStreetMap", () => {
  // The space after the first comma must not become part of the name `tianditu`.
  const sources = tileSourcesOf({
    VITE_TILE_HOSTS: "openStreet=open.test, tianditu=t{s}.test,liveSearch=live.test",
    VITE_TILE_KEYS: "tianditu=abc",
  });
  expect(Object.keys(sources)).toHaveLength(14);
  // The placeholders in braces stay in the address for Leaflet to fill in with each tile; only
  // host and key are settled here.
  expect(sources.tianditu?.template).toBe("https://t{s}.test/DataServer?T=vec_w&x={x}&y={y}&l={z}&tk=abc");
  expect(sources.txmap).toEqual(sources.openStreet);
  expect(Object.keys(sources).filter((key) => sources[key]?.isShifted)).toEqual(["liveSearch"]);
  // One digit for each zoom level, the bit of x plus twice the bit of y, from the highest down: 3
  // is 011 and 5 is 101, which gives 2, 1, 3.
  expect(sources.liveSearch?.options.q?.({ x: 3, y: 5, z: 3 } as never)).toBe("213");
});

test("no tiles are asked for before the shell has spoken, nor for a key that names no source", () => {
  expect(chosenTileSource()).toBeUndefined();
  // An ip counts as the shell having spoken. It must not lead to the sample platform, whose tiles
  // carry no attribution.
  useOnlineUserStore().httpInfo.ip = "192.0.2.1";
  expect(chosenTileSource()?.options.attribution).toContain("OpenStreetMap");
  useOnlineAppStore().defaultMap = "";
  expect(chosenTileSource()).toBeUndefined();
});

test("the last of several lookups asks, in WGS-84, and every one of them ends with a text", async () => {
  const fetch = vi.spyOn(globalThis, "fetch").mockImplementation(async () => Response.json({ display_name: "Here" }));
  onTestFinished(() => fetch.mockRestore());
  const settled = async (...lookups: Promise<string>[]) => {
    // The lookups come in as promises, so all of them have begun before the clock moves.
    await vi.advanceTimersByTimeAsync(1);
    return Promise.all(lookups);
  };
  // The longitude comes first. The overtaken lookup ends without a request: three lookups leave
  // two addresses below.
  expect(await settled(reverseGeocode(1, 2), reverseGeocode("116.41364", "39.9056"))).toEqual(["", "Here"]);
  useOnlineAppStore().locale = "ru";
  fetch.mockRejectedValue(new Error("no answer"));
  expect(await settled(reverseGeocode(76.945, 43.238))).toEqual([""]);
  // The point in Beijing is sent about 0.006 degrees further west, converted back from GCJ-02; the
  // one in Almaty lies outside China and is sent as given. The locale `ru` asks for English.
  expect(fetch.mock.calls.map(([address]) => String(address).split("/reverse?")[1])).toEqual([
    expect.stringMatching(/^format=json&accept-language=zh&lat=39\.904\d{3}&lon=116\.407\d{3}&zoom=18/),
    "format=json&accept-language=en&lat=43.238&lon=76.945&zoom=18&addressdetails=1",
  ]);
});
