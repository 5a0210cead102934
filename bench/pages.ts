/*
 * Opens one settings page from the shell again and again, and measures how soon it shows content
 * and values and what stays behind when it is left. `observe` runs in the shell, where it notes
 * the tap, and in the hosted frame, where it notes the values; `open` joins the two into one pair
 * of times. `lookForLeaks` runs after the timed openings and compares two measurements with many
 * openings in between.
 */
import type { CDPSession, Page } from "playwright-core";
import { leaveEntry } from "../test/steps.ts";
import { atMost, under } from "./limits.ts";
import { median } from "./median.ts";
import { startWithBrowser } from "./product.ts";

const OPENINGS = 20;
const ROUNDS = 200;
/** The dial-up settings: a page of usual size, with its values in fields. */
const ENTRY = "#src-views-operations-card-36";

/** What `observe` notes; times are absolute, as each frame counts from its own start. */
declare const tappedAt: number;
declare const valuesAt: number;
declare const timers: Set<number>;

/** Runs before all else in the shell and in each page that it hosts. */
function observe() {
  // The console keeps all that it is given, which would look like a leak.
  for (const level of ["log", "warn", "error"] as const) console[level] = () => {};
  // Adding the frame's own origin makes times of the shell and of the hosted page comparable. If
  // the tap is at 5000 ms, and the page's origin at 5040 with its first paint 80 ms later, the
  // paint comes 120 ms after the tap.
  const now = (time = performance.now()) => performance.timeOrigin + time;
  const tap = ({ timeStamp }: Event) => Object.assign(globalThis, { tappedAt: now(timeStamp) });
  // Each click in the shell overwrites the last one, so `open` reads the time before it leaves the
  // page.
  if (window === top) addEventListener("click", tap, { capture: true });
  // Looks once per animation frame at the first input alone, and stops when that has a value.
  const look = () => {
    if (document.querySelector("input")?.value) Object.assign(globalThis, { valuesAt: now() });
    else requestAnimationFrame(look);
  };
  if (window !== top) look();

  const pending = new Set<number>();
  // The browser's own functions are kept here, as the replacements below call them.
  const { setTimeout, clearTimeout } = window;
  Object.assign(globalThis, {
    timers: pending,
    setTimeout(run: (...args: unknown[]) => void, ms?: number, ...args: unknown[]) {
      const timer = setTimeout(() => {
        // Taken out before `run`, so a callback that throws doesn't stay in the count.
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
  const product = await startWithBrowser();
  const page = await product.newPage();
  await page.addInitScript(observe);
  await page.goto(product.url);
  await page.locator("[id$=btn-login]").click();
  await page.locator(".van-tabbar-item").nth(1).click();

  const openings = [];
  for (let opening = 0; opening < OPENINGS; opening++) openings.push(await open(page));
  const paints = openings.map(({ paint }) => paint);
  const lines = [
    `Opening a page ${OPENINGS} times: first content after ${under(median(paints), " ms", 400)}, ` +
      `at worst ${Math.max(...paints).toFixed()} ms; ` +
      `the recorder's values after ${median(openings.map(({ values }) => values)).toFixed()} ms`,
    await lookForLeaks(page),
  ];
  await product.stop();
  return lines;
}

const toolFrame = (page: Page) => page.frames().find((frame) => frame.url().includes("/tool.html"));

async function open(page: Page) {
  await page.locator(ENTRY).click();
  await page.frameLocator("iframe").locator("input").first().waitFor();
  const frame = toolFrame(page) ?? page.mainFrame();
  // `valuesAt` doesn't exist until the first input is filled, and reading it earlier would throw.
  await frame.waitForFunction(() => "valuesAt" in globalThis);
  const tapped = await page.evaluate(() => tappedAt);
  const { paint, values } = await frame.evaluate(() => {
    const [entry] = performance.getEntriesByName("first-contentful-paint");
    // The paint's `startTime` counts from this frame's origin, which is added to match `tappedAt`.
    return { paint: performance.timeOrigin + (entry?.startTime ?? Number.NaN), values: valuesAt };
  });
  await leaveEntry(page);
  return { paint: paint - tapped, values: values - tapped };
}

async function lookForLeaks(page: Page): Promise<string> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Performance.enable");
  // The first measurement comes after the timed openings, so what the page loads once and keeps is
  // already in it.
  const before = await measure(page, devtools);
  for (let round = 0; round < ROUNDS; round++) {
    // The click is made inside the shell, without the checks that a locator makes before it
    // clicks.
    await page.evaluate((entry) => document.querySelector<HTMLElement>(entry)?.click(), ENTRY);
    await page.frameLocator("iframe").locator("#tab-return").waitFor();
    await leaveEntry(page);
  }
  const after = await measure(page, devtools);
  const growth = (name: keyof typeof before) => after[name] - before[name];
  const left = (["frames", "listeners", "timers"] as const).map((name) => atMost(growth(name), ` ${name}`, 0));
  // Growth as a share of the first heap: from 20 MB to 21 MB is 5%.
  const heap = Math.round((growth("heap") / before.heap) * 100);
  return `${ROUNDS} pages opened and left: ${left.join(", ")} left behind, ` + `heap ${atMost(heap, "% larger", 10)}`;
}

async function measure(page: Page, devtools: CDPSession) {
  // The kept log grows by design, up to 3 MB; what is printed next begins it anew.
  await page.evaluate(() => localStorage.removeItem("storage_print_log"));
  // Each measurement follows one full opening and leaving, so both are taken in the same state.
  await open(page);
  // Gives the shell's timers up to 20 s to run out. If some remain, the measurement goes on and
  // counts them.
  await page.waitForFunction(() => timers.size === 0, null, { timeout: 20_000 }).catch(() => {});
  // Without this, garbage that is merely not yet collected would count as growth.
  await devtools.send("HeapProfiler.collectGarbage");
  const { metrics } = await devtools.send("Performance.getMetrics");
  // A metric that is not found gives NaN, which meets no limit and so shows as missed.
  const read = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? Number.NaN;
  return {
    heap: read("JSHeapUsedSize"),
    listeners: read("JSEventListeners"),
    frames: read("Frames"),
    timers: await page.evaluate(() => timers.size),
  };
}
