import type { Frame } from "playwright-core";
import { leaveEntry, logInToRecorder, MENUS, openControl } from "../test/steps.ts";
import { atMost } from "./limits.ts";
import { startWithBrowser } from "./product.ts";

const LIMIT = 250;
/** A page that asks nothing new for so long has read all, in ms. */
const QUIET = 2200;

interface Notes {
  /** The waits that have led to the code that runs now, in ms since the page was mounted. */
  waited: number;
  /** When the page was mounted or last asked something new. */
  busyAt?: number;
  /** For each first answer to a query, how much later it was painted than the waits allow. */
  added: number[];
  noteQuery(query: string): void;
}
declare const notes: Notes;

/**
 * Runs before all else in the shell and in the tool. A timer hands the sum of the waits before it on to its callback,
 * and a query to its reply, so each reply knows when it would have come if only the waits took time.
 */
function observe() {
  if (window === top) {
    addEventListener("message", ({ data, source }) => {
      if (data.posted?.code === 10001) (source as unknown as { notes: Notes }).notes.noteQuery(data.posted.send);
    });
    return;
  }
  const asked = new Set<string>();
  const open: { name?: string; waited: number; isFirst: boolean }[] = [];
  const nameOf = (command: string) => command.split(/[,;]/)[0];
  const own: Notes = {
    waited: 0,
    added: [],
    noteQuery(query) {
      open.push({ name: nameOf(query), waited: own.waited, isFirst: !asked.has(query) });
      if (!asked.has(query)) own.busyAt = performance.now();
      asked.add(query);
    },
  };
  const summing =
    (start: (run: () => void, ms: number) => unknown) =>
    (run: (...args: unknown[]) => void, ms = 0, ...args: unknown[]) => {
      let { waited } = own;
      return start(() => {
        waited += ms;
        own.waited = waited;
        run(...args);
      }, ms);
    };
  const { setTimeout, setInterval } = window;
  Object.assign(globalThis, { notes: own, setTimeout: summing(setTimeout), setInterval: summing(setInterval) });

  new MutationObserver((_, observer) => {
    if (!document.querySelector("#app *")) return;
    observer.disconnect();
    const mountedAt = performance.now();
    own.busyAt = mountedAt;
    const take = Reflect.get(globalThis, "callJSResult");
    Reflect.set(globalThis, "callJSResult", (reply: string) => {
      // Some replies have another name than their query: the index -1 takes the last one.
      const [query] = open.splice(
        open.findIndex(({ name }) => name === nameOf(reply)),
        1,
      );
      if (query) own.waited = query.waited;
      take(reply);
      if (!query?.isFirst) return;
      requestAnimationFrame(() => setTimeout(() => own.added.push(performance.now() - mountedAt - query.waited)));
    });
  }).observe(document, { childList: true, subtree: true });
}

async function measure(tool: Frame): Promise<number[]> {
  await tool.waitForFunction((quiet) => performance.now() - Number(notes.busyAt) > quiet, QUIET, { polling: 100 });
  return tool.evaluate(() => notes.added);
}

/** Every settings page of the operations, from its mounting until the last of the recorder's values is painted. */
export async function benchWaits(): Promise<string[]> {
  const product = await startWithBrowser();
  const page = await product.newPage();
  await page.addInitScript(observe);
  await page.goto(product.url);
  await logInToRecorder(page);
  await page.locator(".van-tabbar-item").nth(1).click();
  await page.waitForSelector(MENUS.operations);

  const pages: { name: string; added: number }[] = [];
  for (const entry of await page.locator(MENUS.operations).all()) {
    const title = (await entry.innerText()).trim();
    const tool = await openControl(entry);
    const route = /hash=(\w+)/.exec(tool.url())?.[1] ?? "";
    const added = route.endsWith("Canvas") ? [] : await measure(tool);
    if (added.length) pages.push({ name: `"${title}" (/${route})`, added: Math.max(...added) });
    await leaveEntry(page);
  }
  await product.stop();

  pages.sort((one, other) => other.added - one.added);
  const [worst = { name: "none", added: Number.NaN }, ...rest] = pages;
  return [
    `What the application adds to the waits of ${pages.length} settings pages: ` +
      `${pages[pages.length >> 1]?.added.toFixed()} ms in the middle, ` +
      `at worst ${atMost(worst.added, " ms", LIMIT)} on ${worst.name}`,
    ...rest.filter(({ added }) => added > LIMIT).map(({ name, added }) => `  and ${added.toFixed()} ms on ${name}`),
  ];
}
