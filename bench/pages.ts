import { type CDPSession, chromium, type Page } from "playwright-core";
import { findChromium } from "../scripts/chromium.mjs";
import { startProduct } from "./product.ts";
import { scripts, weigh } from "./scripts.ts";

const OPENINGS = 20;
const ROUNDS = 200;
/** The dial-up settings: a page of usual size, with its values in fields. */
const ENTRY = "#src-views-operations-card-36";

/** Its two queries, one after the other, each wait 100 ms in the bridge. */
const WAITS = 200;

/** What `observe` notes; times are absolute, as each frame counts from its own start. */
declare const tappedAt: number;
declare const valuesAt: number;
declare const mountedAt: number;
declare const timers: Set<number>;

/** Runs before all else in the shell and in each page that it hosts. */
function observe() {
  // The console keeps all that it is given, which would look like a leak.
  for (const level of ["log", "warn", "error"] as const) console[level] = () => {};
  const now = (time = performance.now()) => performance.timeOrigin + time;
  const tap = ({ timeStamp }: Event) => Object.assign(globalThis, { tappedAt: now(timeStamp) });
  if (window === top) addEventListener("click", tap, { capture: true });
  const look = () => {
    if (!("mountedAt" in globalThis) && document.querySelector("main")) Object.assign(globalThis, { mountedAt: now() });
    if (document.querySelector("input")?.value) Object.assign(globalThis, { valuesAt: now() });
    else requestAnimationFrame(look);
  };
  if (window !== top) look();

  const pending = new Set<number>();
  const { setTimeout, clearTimeout } = window;
  Object.assign(globalThis, {
    timers: pending,
    setTimeout(run: (...args: unknown[]) => void, ms?: number, ...args: unknown[]) {
      const timer = setTimeout(() => {
        pending.delete(timer);
        run(...args);
      }, ms);
      pending.add(timer);
      return timer;
    },
    clearTimeout(timer: number) {
      pending.delete(timer);
      clearTimeout(timer);
    },
  });
}

/** Settings pages in the shell's web view, from the tap on a menu entry to the sample recorder's values. */
export async function benchPages(): Promise<string[]> {
  const product = await startProduct();
  const browser = await chromium.launch({ executablePath: findChromium() });
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
  await page.addInitScript(observe);
  await page.goto(product.url);
  await page.locator("[id$=btn-login]").click();
  await page.locator(".van-tabbar-item").nth(1).click();

  const openings = [];
  for (let opening = 0; opening < OPENINGS; opening++) openings.push(await open(page));
  const lines = [
    `Opening a page ${OPENINGS} times: first content after ${describe(openings.map(({ paint }) => paint))} (under 400), ` +
      `the recorder's values after ${describe(openings.map(({ values }) => values))}; ` +
      `to the ${WAITS} ms that the open page must wait, the application adds ${describe(openings.map(({ added }) => added))} (at most 250)`,
    await weighScripts(page),
    await lookForLeaks(page),
  ];
  await browser.close();
  product.stop();
  return lines;
}

const describe = (times: number[]) => {
  const sorted = times.map(Math.round).sort((a, b) => a - b);
  return `${sorted[sorted.length >> 1]} ms, at most ${sorted.at(-1)} ms`;
};

const toolFrame = (page: Page) => page.frames().find((frame) => frame.url().includes("/tool.html"));

async function open(page: Page) {
  await page.locator(ENTRY).click();
  await page.frameLocator("iframe").locator("input").first().waitFor();
  const frame = toolFrame(page) ?? page.mainFrame();
  await frame.waitForFunction(() => "valuesAt" in globalThis);
  const tapped = await page.evaluate(() => tappedAt);
  const { paint, mounted, values } = await frame.evaluate(() => {
    const [entry] = performance.getEntriesByName("first-contentful-paint");
    return { paint: performance.timeOrigin + (entry?.startTime ?? Number.NaN), mounted: mountedAt, values: valuesAt };
  });
  await leave(page);
  return { paint: paint - tapped, values: values - tapped, added: values - mounted - WAITS };
}

async function leave(page: Page) {
  await page.evaluate(() => history.back());
  await page.locator("iframe").waitFor({ state: "detached" });
}

async function weighScripts(page: Page): Promise<string> {
  await page.locator(ENTRY).click();
  await page.frameLocator("iframe").locator("input").first().waitFor();
  const known = await page.evaluate(scripts);
  const loaded = (await toolFrame(page)?.evaluate(scripts)) ?? [];
  await leave(page);
  const own = loaded.filter((name) => !known.includes(name));
  return (
    `JavaScript of one page, gzipped: ${await weigh(own)} KB (at most 70), ` +
    `and ${await weigh(loaded)} KB with the libraries that the shell has loaded already`
  );
}

async function lookForLeaks(page: Page): Promise<string> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Performance.enable");
  const before = await measure(page, devtools);
  for (let round = 0; round < ROUNDS; round++) {
    await page.evaluate((entry) => document.querySelector<HTMLElement>(entry)?.click(), ENTRY);
    await page.frameLocator("iframe").locator("#tab-return").waitFor();
    await leave(page);
  }
  const after = await measure(page, devtools);
  const growth = (name: keyof typeof before) => after[name] - before[name];
  const heap = Math.round((growth("heap") / before.heap) * 100);
  return (
    `${ROUNDS} pages opened and left: ${growth("frames")} frames, ${growth("listeners")} listeners and ` +
    `${growth("timers")} timers left behind (none), heap ${heap}% larger (at most 10)`
  );
}

async function measure(page: Page, devtools: CDPSession) {
  // The kept log grows by design, up to 3 MB; what is printed next begins it anew.
  await page.evaluate(() => localStorage.removeItem("storage_print_log"));
  await open(page);
  await page.waitForFunction(() => timers.size === 0, null, { timeout: 20_000 }).catch(() => {});
  await devtools.send("HeapProfiler.collectGarbage");
  const { metrics } = await devtools.send("Performance.getMetrics");
  const read = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? Number.NaN;
  return {
    heap: read("JSHeapUsedSize"),
    listeners: read("JSEventListeners"),
    frames: read("Frames"),
    timers: await page.evaluate(() => timers.size),
  };
}
