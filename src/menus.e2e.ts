/*
 * Walks through the entries of both menus in a browser, once for each way of connecting, and
 * checks that every page shows the expected values of the sample vehicle. The tables hold the
 * expected texts, with marks in square brackets for what has no text, such as a drawing or a
 * switch that is on. observe leaves traces inside the page, read joins them with the visible text,
 * and the test searches the resulting string. Several walkers split the entries among them and
 * gather faults in one list, which must be empty at the end.
 */
import type { Frame, Page } from "playwright-core";
import { expect, inject, test } from "vitest";
import { bothWays, leaveEntry, MENUS, openControl, openPage, pressBack, startProduct } from "../test/browser.ts";
import { hasLoopbackAddresses } from "../test/product.ts";

/** So many phones share the entries. One walks alone where their recorders cannot have an address each. */
const SHARES = 5;
const YESTERDAY = "[id$=btn-quickTime-5]";

/**
 * Compared as plain text, so the spelling must equal that of the marks in observe and read. Those
 * two run inside the page, where these constants don't exist, and therefore repeat them.
 */
const PICTURE = "[picture]";
const FIGURE = "[figure]";
const MARKER = "[marker]";
const calibration = [PICTURE, FIGURE];

/** What the page of each entry must show of the sample vehicle, and a button that is pressed first and may lead on to a second page. */
type Entries = Record<string, string[] | { press: string; leadsOn?: true; shows: string[] }>;

/** By function id. */
const operations: Entries = {
  23: ["482 KMA 02"],
  36: ["iot.carrier"],
  31: ["Depot North"],
  "62_1": ["fleet.veldo.example"],
  6: [PICTURE],
  41: ["YYYY-MM-DD"],
  42: ["March"],
  12: ["[on]"],
  10: ["G726"],
  13: ["CH4"],
  39: ["300"],
  "117_2": ["250"],
  "117_0": calibration,
  "117_1": calibration,
  "117_3": calibration,
  "117_4": calibration,
  "117_5": calibration,
  "117_6": calibration,
  321: calibration,
  341: calibration,
  343: calibration,
  22: ["931.5G"],
  19: ["LTE"],
  "62_2": ["JT808-2019"],
  20: ["A4-0012"],
  17: ["HDD1"],
  1: ["1080P"],
  3: ["CIF"],
  204: ["Brake"],
  209: ["PIN NO: 12"],
  45: ["1 minute"],
  217: ["Freezer"],
  220: ["Three point"],
  "206_24": ["Body raised"],
  "206_23": ["Cover open"],
  211: ["MLK530", "9600"],
  "211_49": ["MLK530", "9600"],
  222: ["%"],
  216: ["Front left"],
  214: ["7635.5"],
  212: ["Pelco-D"],
  "211_50": ["MRD760"],
  65: ["A. Serikov"],
  332: ["D4:36:39:6A:10:2F"],
  334: ["3"],
  335: ["[on]"],
  605: ["RFID"],
  608: ["Side door"],
  609: ["PIN NO: 5"],
  610: ["Trailer"],
  607: ["MX24110700318"],
  "58_1": ["Text issuance"],
  49: ["85"],
  50: ["03:30"],
  "58_2": ["00:30"],
  43: ["24.3 V"],
  "311_1": ["Forward collision"],
  "311_2": ["Yawning"],
  "311_9": ["Sudden acceleration"],
  202: ["Lane Departure"],
};

/** The home page's entries are known by their place. */
const menus: Record<string, Record<keyof typeof MENUS, Entries>> = {
  "over Wi-Fi": {
    home: { 0: ["482 KMA 02"], 1: [PICTURE], 2: { press: "[id$=btn-search]", shows: ["07:30:00"] }, 3: ["Factory"] },
    operations,
  },
  "through the platform": {
    home: {
      0: [PICTURE],
      1: [MARKER],
      2: { press: "[id$=trackPlay-btn-search]", leadsOn: true, shows: [MARKER] },
      3: { press: "[id$=video-btn-search]", leadsOn: true, shows: ["[recording]"] },
    },
    operations: {
      ...operations,
      23: ["137 BMF 02"],
      340: ["Fuel Circuit"],
      203: { press: "#searchBtn", shows: [MARKER] },
    },
  },
};

/** Runs before all else in each page: what is drawn, and a toast that tells of a failure, leave their trace. */
function observe() {
  // A trace stays for as long as the document lives, so a failure toast that has already vanished
  // still counts. It is global because read fetches it in a later, separate call.
  const traces = new Set<string>();
  Object.assign(globalThis, { traces });
  function watch(owner: object, method: string, trace: string) {
    const draw = Reflect.get(owner, method);
    // A plain function, not an arrow, since the drawing context arrives as "this" and must be
    // passed on to the real method.
    Reflect.set(owner, method, function (this: object, ...args: unknown[]) {
      traces.add(trace);
      return draw.apply(this, args);
    });
  }
  watch(WebGLRenderingContext.prototype, "drawArrays", "[picture]");
  watch(CanvasRenderingContext2D.prototype, "stroke", "[figure]");
  // Media events don't bubble, so only a listener in the capture phase hears them here. A video
  // whose time moves counts as a picture.
  addEventListener("timeupdate", () => traces.add("[picture]"), true);
  // The filter for "class" also turns on the watching of attributes: a toast may become a failure
  // by a change of class alone, with no node added.
  new MutationObserver(() => {
    if (document.querySelector(".van-toast--fail")) traces.add("[failure]");
  }).observe(document, { subtree: true, childList: true, attributeFilter: ["class"] });
}

async function read(frame: Frame) {
  const unwritten = await frame.evaluate(() => {
    // Unlike the traces, these tell the state at this moment, so "[waiting]" goes away once the
    // page has loaded. Map tiles are left out, or any map would pass for a picture.
    const marks = {
      "[on]": "[aria-checked=true]",
      "[marker]": ".leaflet-marker-icon",
      "[recording]": "[id$=btn-play-0]",
      "[picture]": "img[src^='data:image/jp'], img[src^='blob:'], img[src^='http']:not(.leaflet-tile)",
      "[waiting]": ".van-skeleton, .van-toast--unclickable",
    };
    return [
      ...[...document.querySelectorAll("input")].map(({ value }) => value),
      ...Object.entries(marks).flatMap(([mark, selector]) => (document.querySelector(selector) ? mark : [])),
      ...Reflect.get(globalThis, "traces"),
    ];
  });
  // The inner text lacks what stands in input fields, which is why their values are added.
  return [await frame.innerText("body"), ...unwritten].join(" ");
}

const showMenu = (page: Page, menu: string) =>
  page
    .locator(".van-tabbar-item")
    .nth(menu === "home" ? 0 : 1)
    .click();

test.each(bothWays)(
  "every entry of both menus shows values and no error %s",
  async (way, logIn) => {
    // Brings both forms of a row to one shape; a plain list becomes a row with nothing to press.
    // The key "62_1" of the operations gives the id "src-views-operations-card-62_1".
    const entries = Object.entries(menus[way] ?? {}).flatMap(([menu, rows]) =>
      Object.entries(rows).map(([key, row]) => ({
        menu,
        id: `${menu === "home" ? "pages-home-index-btn-menu" : "src-views-operations-card"}-${key}`,
        ...(Array.isArray(row) ? { press: "", leadsOn: false, shows: row } : row),
      })),
    );
    const shares = way === "through the platform" || (await hasLoopbackAddresses()) ? SHARES : 1;
    const faults: string[] = [];

    async function walk(share: number) {
      const page = await openPage("about:blank");
      // Must come before the address is opened, since an init script only acts on documents that
      // load afterwards.
      await page.addInitScript(observe);
      // A recorder has one set of video ports; and only the first platform on a machine gets the port of its video.
      await page.goto(way === "over Wi-Fi" ? (await startProduct()).url : inject("url"));
      // The listeners read this when an error occurs, so the fault names the entry that is open at
      // that time.
      let place = "login";
      page.on("pageerror", (error) => faults.push(`${place}: ${error.stack}`));
      page.on("console", (line) => line.type() === "error" && faults.push(`${place}: ${line.text()}`));
      await logIn(page);
      await showMenu(page, "operations");
      const offered = () => page.$$eval(Object.values(MENUS).join(), (all) => all.map(({ id }) => id).sort());
      // Fails at once if a menu offers an entry that the tables lack, or the reverse. Both sides
      // are sorted because the order doesn't matter.
      await expect.poll(offered).toEqual(entries.map(({ id }) => id).sort());

      // Deals the entries out in turn: with 5 shares, walker 2 takes those at 2, 7, 12 and so on,
      // so no entry is walked twice or left out.
      for (const { menu, id, press, leadsOn, shows } of entries.filter((_, index) => index % shares === share)) {
        place = id;
        await showMenu(page, menu);
        const frame = await openControl(page.locator(`#${id}`));
        // Those that lead on search a span of time, and today may have just begun.
        if (leadsOn) await frame.locator(YESTERDAY).first().click();
        if (press) await frame.click(press);
        const isWhole = (text: string) => !text.includes("[waiting]") && shows.every((value) => text.includes(value));
        // Running out of time isn't an error yet. The text is read once more and judged below, so
        // the fault can quote what the page did show and the walk goes on.
        await expect
          .poll(() => read(frame))
          .toSatisfy(isWhole)
          .catch(() => {});
        const text = await read(frame);
        if (!isWhole(text) || /\[failure]|NaN|undefined/.test(text)) faults.push(`${id} should show ${shows}: ${text}`);
        // The second page lies over the search page, so one step back must bring the search button
        // into view again before the entry is left.
        if (leadsOn) {
          await pressBack(page);
          await frame.waitForSelector(press);
        }
        await leaveEntry(page);
      }
    }

    await Promise.all(Array.from({ length: shares }, (_, share) => walk(share)));
    expect(faults).toEqual([]);
  },
  600_000,
);
