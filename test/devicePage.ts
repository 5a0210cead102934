import { createPinia, setActivePinia } from "pinia";
import { showToast } from "vant";
import { onTestFinished, vi } from "vitest";
import { type Component, createApp, nextTick } from "vue";
import type { ToolMessage } from "../src/protocol/host.ts";
import { PATIENCE } from "../src/protocol/recorder/ledger.ts";
import type { StartQuery } from "../src/protocol/startQuery.ts";
import { type Commands, createSampleVehicle } from "../src/sample/recorder/vehicle.ts";
import { callJSResult, callJSResult_Status } from "../src/tool/host/answers.ts";
import { ledger } from "../src/tool/host/saves.ts";
import { handOverQuery } from "../src/tool/kit/handOver.ts";
import { router } from "../src/tool/router.ts";
import { addRoutes } from "../src/tool/routes.ts";
import { startQuery } from "../src/tool/startQuery.ts";
import { setLanguage } from "../src/tool/texts.ts";
import { insidePage } from "../src/ui/phone.ts";

addRoutes();

/** A command that the recorder never answers. */
export const silent = { query: () => null };

/**
 * Opens a page of the device tool before a sample vehicle that answers at once, until the test ends. The clock is a
 * fake one: a test moves it with `pass`. `handed` is what a list page would hand over, `firstWait` how long the page
 * has been open when the test gets it; without it the form is open for edits, or never will be. `delay` is how long each
 * answer takes.
 */
export async function openDevicePage(
  page: Component,
  options: {
    path?: string;
    start?: StartQuery;
    commands?: Commands;
    handed?: object;
    firstWait?: number;
    delay?: number;
  } = {},
) {
  vi.useFakeTimers();
  // The one toast outlives a test, and would keep its text.
  showToast("").close();
  const vehicle = createSampleVehicle(options.commands);
  const sent: string[] = [];
  const posted: ToolMessage[] = [];
  const answer = (tell: () => void) => (options.delay ? setTimeout(tell, options.delay) : tell());
  vi.spyOn(insidePage, "postMessage").mockImplementation(({ data }) => {
    const message = data as ToolMessage;
    posted.push(message);
    if (message.code === 10001) {
      sent.push(message.send);
      const reply = vehicle.query(message.send);
      if (reply !== null) answer(() => callJSResult(reply));
    } else if (message.code === 10002) {
      sent.push(message.send);
      const result = vehicle.set(message.send) ? "Success" : "Fail";
      answer(() => callJSResult_Status(result));
    }
  });

  for (const key of Object.keys(startQuery)) Reflect.deleteProperty(startQuery, key);
  Object.assign(startQuery, { la: "en", appType: "1", ...options.start });
  setActivePinia(createPinia());
  await setLanguage(startQuery.la ?? "");
  const path = options.path ?? "/";
  await router.push(options.handed ? { path, query: handOverQuery(options.handed) } : path);

  const element = document.body.appendChild(document.createElement("div"));
  const app = createApp(page).use(router).use(createPinia());
  app.mount(element);
  const close = () => {
    if (!element.isConnected) return;
    app.unmount();
    element.remove();
  };
  onTestFinished(() => {
    close();
    if (vi.isFakeTimers()) vi.advanceTimersByTime(20_000); // Saves outlive their page
    ledger.end(); // nothing is left for the next test
    vi.restoreAllMocks();
    vi.useRealTimers();
  });

  /** Moves the clock on and lets the page draw. */
  async function pass(ms: number) {
    await vi.advanceTimersByTimeAsync(ms);
    await nextTick();
  }
  await pass(options.firstWait ?? 1000);
  for (let waited = 0; options.firstWait === undefined && waited < PATIENCE; waited += 500)
    if (element.querySelector("[inert]")) await pass(500);

  return {
    vehicle,
    /** The commands that reached the vehicle, in order. */
    sent,
    posted,
    pass,
    text: () => document.body.textContent ?? "",
    /** The row with this label. */
    row(label: string) {
      const rows = [...element.querySelectorAll<HTMLElement>(".van-cell")];
      const row = rows.find((cell) => cell.querySelector(".van-cell__title > span")?.textContent?.trim() === label);
      if (!row) throw new Error(`No row "${label}" in: ${element.textContent}`);
      return row;
    },
    async type(label: string, text: string) {
      const input = this.row(label).querySelector("input");
      if (!input) throw new Error(`"${label}" takes no text`);
      input.value = text;
      input.dispatchEvent(new Event("input"));
      input.dispatchEvent(new Event("blur"));
      await nextTick();
    },
    /** Opens a row's picker, turns its wheel to a text, and presses a button of the picker. */
    async pick(label: string, text: string, button: "Confirm" | "Cancel" = "Confirm") {
      this.row(label).click();
      await pass(500);
      const pickers = [...document.querySelectorAll<HTMLElement>(".van-picker")];
      const picker = pickers.find(
        (candidate) => candidate.closest<HTMLElement>(".van-popup")?.style.display !== "none",
      );
      for (const wanted of [text, button]) {
        const target = [...(picker?.querySelectorAll<HTMLElement>("li, button") ?? [])].find(
          ({ textContent }) => textContent === wanted,
        );
        if (!target) throw new Error(`"${label}" doesn't offer "${wanted}"`);
        target.click();
        await pass(500);
      }
    },
    async tap(buttonText: string) {
      const buttons = [...document.querySelectorAll<HTMLElement>("button, .van-cell--clickable")];
      const button = buttons.find((candidate) => candidate.textContent?.trim() === buttonText);
      if (!button) throw new Error(`No button "${buttonText}"`);
      button.click();
      await pass(0);
    },
    close,
  };
}
