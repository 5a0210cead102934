import { logInToRecorder, openEntry } from "../test/steps.ts";
import { atMost } from "./limits.ts";
import { startWithBrowser } from "./product.ts";
import { scripts, weigh } from "./scripts.ts";

/** In KB, measured in the same way at commit b6e37f4, when only the connection's settings pages were there. */
const EARLIER = { login: 178, settings: 109 };
const GROWTH = 1.2;

/** The JavaScript that the login page and a first settings page load, which must not grow with the number of pages. */
export async function benchWeight(): Promise<string[]> {
  const product = await startWithBrowser();
  const page = await product.newPage();
  await page.goto(product.url, { waitUntil: "networkidle" });
  await page.waitForSelector("[id$=btn-login]");
  const login = await weigh(await page.evaluate(scripts));

  await logInToRecorder(page);
  const tool = await openEntry(page, "Mobile data");
  await tool.waitForFunction(() => document.querySelector("input")?.value);
  const known = await page.evaluate(scripts);
  const loaded = await tool.evaluate(scripts);
  const settings = await weigh(loaded);
  const own = await weigh(loaded.filter((name) => !known.includes(name)));
  await product.stop();

  const grown = (now: number, earlier: number) =>
    `${atMost(now, " KB", Math.floor(earlier * GROWTH))}, earlier ${earlier} KB`;
  return [
    `JavaScript of the login page, gzipped: ${grown(login, EARLIER.login)}`,
    `JavaScript of a first settings page, gzipped: ${grown(settings, EARLIER.settings)}; ` +
      `beyond what the shell has loaded ${atMost(own, " KB", 70)}`,
  ];
}
