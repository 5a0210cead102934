import type { Page } from "playwright-core";
import { under } from "./limits.ts";
import { median } from "./median.ts";
import { startWithBrowser } from "./product.ts";

const ROUNDS = 7;
const LOGIN = "#src-views-login-btn-login";
const HOME = "#pages-home-index-btn-menu-0";
/** The tabs by their place, each with something that it shows. */
const TABS = [
  [2, "#src-views-operations-box-cardGroup-0"],
  [3, "#src-views-me-btn-logout"],
  [1, HOME],
] as const;

/** From a fresh start through the login to the sample recorder and all tabs, as a user sees it. */
export async function benchShell(): Promise<string[]> {
  const product = await startWithBrowser();

  const rounds: Awaited<ReturnType<typeof walk>>[] = [];
  while (rounds.length < ROUNDS) rounds.push(await walk(await product.newPage(), product.url));
  await product.stop();

  const start = median(rounds.map(({ start }) => start));
  const login = median(rounds.map(({ login }) => login));
  const tab = median(rounds.map(({ tab }) => tab));
  return [
    `Shell, with a full log: login page after ${under(start, " ms", 1000)}, ` +
      `home page ${under(login, " ms", 500)} after the tap on Login, ` +
      `slowest tab change ${under(tab, " ms", 100)}`,
  ];
}

async function walk(page: Page, url: string) {
  await page.addInitScript(fillLog);
  await page.goto(url, { waitUntil: "commit" });
  const start = await shown(page, LOGIN, "");
  const login = await shown(page, HOME, LOGIN);
  // The first reading of the recorder's functions lies as a mask over the pages.
  await page.waitForSelector("body:not(.van-toast--unclickable)");
  const tabs: number[] = [];
  for (const [place, content] of TABS) tabs.push(await shown(page, content, `.van-tabbar-item:nth-child(${place})`));
  await page.close();
  return { start, login, tab: Math.max(...tabs) };
}

function fillLog() {
  const entry = `2026-01-08 09:05:03 [ log ] -->"${"x".repeat(66)}"\n`;
  localStorage.setItem("storage_print_log", JSON.stringify(Array(31_500).fill(entry)));
}

/** The time from a tap, or from the start of the page, until an element is painted. */
function shown(page: Page, selector: string, tapped: string): Promise<number> {
  return page.evaluate(
    ([selector, tapped]) =>
      new Promise<number>((resolve) => {
        const began = tapped && performance.now();
        const look = () => {
          if (!document.querySelector<HTMLElement>(selector)?.offsetParent) return requestAnimationFrame(look);
          // The frame that holds it is painted before the next task.
          return requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - Number(began))));
        };
        if (tapped) document.querySelector<HTMLElement>(tapped)?.click();
        look();
      }),
    [selector, tapped] as const,
  );
}
