// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { openDevicePage } from "../../../../test/devicePage.ts";
import IOmanagement from "./IOmanagement.vue";
import { canvasHeight, canvasWidth, dotRadius, pinAt, placePin, regionsOf } from "./layout.ts";

// With 8 pins the rows are 650 / 4.5 ≈ 144.4 apart, so the first is at y ≈ 324.4 and the fourth at
// 757.8. x = 600 falls between the dots, which end at 570 and begin at 630; x = 1070 is the right
// edge of a name box and still counts. With 3 pins the rows are at 440 and 700, and (670, 460) is
// the very corner of pin 1's dot square.
test.each([
  [8, 550, 324, 0],
  [8, 240, 324, 0],
  [8, 600, 324, undefined],
  [8, 1070, 757, 7],
  [3, 670, 460, 1],
  [3, 550, 700, 2],
])("of %i pins, a tap at %i, %i finds %s", (count, x, y, position) => {
  const places = Array.from({ length: count }, (_, index) => placePin(index, count));
  expect(pinAt(regionsOf(places), x, y)).toBe(position);
});

/** Opens the map at a quarter of its size. `rings` are the radii of the circles that were drawn around a dot. */
async function openMap() {
  const rings: number[] = [];
  // Plain dots have exactly `dotRadius`, so only pulse rings are noted.
  const arc = (_x: number, _y: number, radius: number) => radius > dotRadius && rings.push(radius);
  const fillText = vi.fn();
  // A method the test doesn't watch becomes a function that returns a width, which `measureText`
  // needs; the other callers ignore it.
  const pen = new Proxy(
    { arc, fillText },
    { get: (known, name) => Reflect.get(known, name) ?? (() => ({ width: 0 })) },
  );
  vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockReturnValue(pen as never);
  vi.spyOn(HTMLCanvasElement.prototype, "getBoundingClientRect").mockReturnValue(
    new DOMRect(0, 50, canvasWidth / 4, canvasHeight / 4),
  );
  // A tap at 60, 203 stands for 240, 612 on the full canvas: (203 - 50) * 4 = 612. That is in the
  // name box of position 4, whose middle is at y ≈ 613.3.
  const tapPin = (clientY: number) =>
    document.querySelector("canvas")?.dispatchEvent(new MouseEvent("click", { clientX: 60, clientY }));
  return { page: await openDevicePage(IOmanagement), rings, fillText, tapPin };
}

test("a new selection pulses once, and the selected pin doesn't", async () => {
  const { page, rings, tapPin } = await openMap();
  for (const _ of ["new", "selected"]) {
    tapPin(203);
    await page.pass(2000);
    // The total is the same after both taps, so the second added no ring.
    expect(rings).toHaveLength(49);
  }
  // 20 * (2 - 0.02) = 39.6: the last ring is drawn at progress 0.02.
  expect(rings.at(-1)).toBeCloseTo(39.6);
});

test("a typed name is drawn at its full width, also beyond its box", async () => {
  const { page, fillText } = await openMap();
  const name = "Main switch behind the battery";
  await page.type("IO name", name);
  // The call has no fourth argument, a maximum width that would squeeze the text. 240 is the
  // middle of the left name box, 130 + 220 / 2.
  expect(fillText).toHaveBeenCalledWith(name, 240, placePin(0, 8).y);
});

test("a tapped pin gets a mode, and its sheet holds that mode's editor", async () => {
  const { page, tapPin } = await openMap();
  page.row("Mode").click();
  await page.pass(0);
  expect(page.text()).toContain("Configuring: A1 (Power+)");
  expect(page.text()).toContain("does not support mode setting");

  tapPin(203);
  await page.pass(0);
  expect(page.text()).toContain("A5 (Vehicle speed)");
  await page.pick("Mode", "OUT");
  // Picking a mode sends nothing; the outputs are queried once the detail settings open.
  expect(page.sent).toEqual([]);
  await page.tap("Detail settings");
  await page.pass(500);
  expect([page.sent, page.text().includes("PIN NO: 12")]).toEqual([["$ALARMOUT"], true]);
});
