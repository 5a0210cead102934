import { vi } from "vitest";
import type { Component } from "vue";
import * as shapes from "../src/tool/calibration/frame/shapes.ts";
import type { Point } from "../src/tool/calibration/kit/points.ts";
import { callJSResult } from "../src/tool/host/answers.ts";
import { isTurned } from "../src/tool/picture/turn.ts";
import { openDevicePage } from "./devicePage.ts";
import { deliverLive, fakeDecoders } from "./video/pageVideo.ts";

type Options = Parameters<typeof openDevicePage>[1] & {
  /** The canvas in layout pixels; 640 by 360 unless it is said. */
  size?: [width: number, height: number];
  /** The camera sends nothing. */
  isDark?: boolean;
};

/**
 * `openDevicePage` for a calibration canvas, on a phone that is held upright. It waits four seconds, which is enough
 * for every page to load its figure; `firstWait: 0` leaves the clock to the test. All points are in canvas pixels.
 */
export async function openCanvasPage(component: Component, { size = [640, 360], isDark, ...options }: Options = {}) {
  let [width, height] = size;
  let drawn: shapes.Shape[] = [];
  fakeDecoders();
  Object.assign(window, { innerWidth: 390, innerHeight: 844 });
  const { prototype } = HTMLCanvasElement;
  vi.spyOn(prototype, "getBoundingClientRect").mockImplementation(() =>
    isTurned.value ? new DOMRect(0, 0, height, width) : new DOMRect(0, 0, width, height),
  );
  vi.spyOn(prototype, "getContext").mockImplementation(function (this: HTMLCanvasElement) {
    return this.id === "canvasPaint" ? ({ canvas: this } as never) : null;
  });
  vi.spyOn(shapes, "paint").mockImplementation((_, given) => {
    drawn = given;
  });
  const page = await openDevicePage(component, { firstWait: 4000, ...options });

  function isShown(element: Element) {
    const popup = element.closest<HTMLElement>(".van-popup");
    return popup?.style.display !== "none" && !popup?.className.includes("-leave-");
  }
  async function click(selector: string, text?: string) {
    const target = [...document.querySelectorAll<HTMLElement>(selector)].find(
      (element) => isShown(element) && (text === undefined || element.textContent?.trim() === text),
    );
    if (!target) throw new Error(`Nothing shown is ${selector} ${text ?? ""}`);
    target.click();
    await page.pass(0);
  }
  function field(label: string) {
    const labels = [...document.querySelectorAll(".van-field__label")];
    const input = labels.find(({ textContent }) => textContent === label)?.parentElement?.querySelector("input");
    if (!input) throw new Error(`No field "${label}"`);
    return input;
  }
  async function open(label: string) {
    field(label).closest<HTMLElement>(".van-field")?.click();
    await page.pass(0);
  }
  function touch(type: string, { x, y }: Point) {
    const place = isTurned.value ? { clientX: height - y, clientY: x } : { clientX: x, clientY: y };
    document.querySelector("#canvasPaint")?.dispatchEvent(new PointerEvent(type, { pointerId: 1, ...place }));
  }
  const toast = () => [...document.querySelectorAll(".van-toast")].find(isShown);

  return {
    ...page,
    /** All that the canvas shows, the middles of its discs, and its texts. */
    shapes: () => drawn,
    discs: () => drawn.flatMap((shape) => ("disc" in shape ? [shape.disc] : [])),
    texts: () => drawn.flatMap((shape) => ("text" in shape ? [shape.text.trim()] : [])),
    isMasked: () => Boolean(toast()?.matches(".van-toast--loading")),
    toast: () => toast()?.textContent,
    /** Puts a finger down on the first point, moves it over the others, and lifts it. */
    async drag(from: Point, ...way: Point[]) {
      for (let camera = 1; camera <= 8 && !isDark; camera++) deliverLive(camera, "000165");
      touch("pointerdown", from);
      for (const point of way) touch("pointermove", point);
      touch("pointerup", way.at(-1) ?? from);
      await page.pass(0);
    },
    async resize(...newSize: [width: number, height: number]) {
      [width, height] = newSize;
      dispatchEvent(new Event("resize"));
      await page.pass(0);
    },
    /** A reply that the page didn't ask for. */
    async reply(text: string) {
      callJSResult(text);
      await page.pass(0);
    },
    /** Taps the control whose id ends so. */
    tapId: (end: string) => click(`[id$="${end}"]`),
    /** Taps what is shown and matches the selector, and has this text if one is given. */
    click,
    /** What the keypad field or list field with this label shows. */
    value: (label: string) => field(label).value,
    open,
    /** Types a number into a field's keypad and confirms it. */
    async enter(label: string, text: string) {
      await open(label);
      for (const key of ["Clear All", ...text, "Confirm"]) await click(".keypad button", key);
    },
    /** Chooses an option of a field's list and confirms it. */
    async choose(label: string, option: string) {
      await open(label);
      await click(".option", option);
      await click("[id$=CustomCheck-btn-confirm]");
    },
  };
}
