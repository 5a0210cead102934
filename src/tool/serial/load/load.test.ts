// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { h, ref } from "vue";
import { openDevicePage, silent } from "../../../../test/devicePage.ts";
import { installSecondTapGuard } from "../../../ui/secondTap.ts";
import { callJSResult } from "../../host/answers.ts";
import { readPorts } from "../port.ts";
import ComConfig from "./ComConfig.vue";
import LoadSettings from "./LoadSettings.vue";
import { loadPort, readLoad } from "./load.ts";

// In the first case port 1 wins because it runs function 52, though port 2 comes later and offers
// it. In the second no port runs it, so the last that offers it is taken.
test.each([
  [["1~52*0~9600", "2~3*52~9600"], "1"],
  [["1~0*52~9600", "2~3*52~9600", "3~0*3~9600"], "2"],
  [["1~0*3~9600"], undefined],
])("of %j the sensor has port %s", (entries, number) => {
  expect(loadPort(readPorts(entries) ?? [])?.number).toBe(number);
});

// lowerTenth rounds down, not towards zero: -3.25 becomes -32.5 tenths, then -33, so -3.3. Empty
// text counts as 0, while text that is no number shows as nothing.
test.each([
  ["12.39", "12.3"],
  ["-3.25", "-3.3"],
  ["", "0"],
  ["x", ""],
])("a reading of %j shows as %j", (text, shown) => {
  expect(readLoad(["A", "0", text]).millivolts).toBe(shown);
});

test("Save writes the table, every port and the model, once", async () => {
  const $UARTSET = "$UARTSET,1~3*0~9600~8~1~1,2~0*52~4800~7~2~69;";
  const page = await openDevicePage(LoadSettings, { commands: { $UARTSET, $WEGIHTCAL: "$WEGIHTCAL,12.345,7;" } });
  await page.pass(100);
  expect(page.sent.splice(0)).toEqual(["$UARTSET", "$PREWEIGHT", "$WEGIHTCAL"]);
  expect(page.row("Model").textContent).toContain("Serial port");
  await page.pick("Model", "AD2");
  await page.tap("Add");
  await page.tap("Save");
  // The port reply comes once more while Save is under way; the list below must still hold each
  // setting just once.
  callJSResult($UARTSET);
  await page.pass(2000);
  // The order is that of loadSettings: table, ports, model. 12.345 is cut to 12.3 and the added
  // row gives 1,1. Port 2 ran function 0 but offers 52, so it is the sensor's port and goes out
  // with 52; port 1 stays as it was.
  expect(page.sent).toEqual([
    "$WEGIHTCAL,12.3,7,1,1",
    "$UARTSET,1,3,9600,8,1,1",
    "$UARTSET,2,52,4800,7,2,69",
    "$PREWEIGHT,2",
  ]);
  // Two rows are there already, so the fourteenth tap asks for a sixteenth, which the page must
  // not add.
  for (let row = 0; row < 14; row++) await page.tap("Add");
  expect(page.text()).toMatch(/Up to 15 groups.*S\/N 15(?!.*S\/N 16)/s);
});

test("each quick tap on Add gives a row, and nothing moves under the finger", async () => {
  installSecondTapGuard();
  const page = await openDevicePage(LoadSettings);
  await page.pass(2000);
  const add = document.querySelector("[id$=btn-add-calibration]") as HTMLElement;
  // happy-dom computes no layout, so the test itself has to say which element lies under the
  // finger.
  document.elementFromPoint = () => add;
  const scroll = vi.spyOn(Element.prototype, "scrollIntoView");
  for (let taps = 0; taps < 8; taps++) {
    // A MouseEvent has detail 0 unless told otherwise; 1 is the click count of a real single tap.
    // It bubbles so that listeners further up the page get it too.
    add.dispatchEvent(new MouseEvent("click", { detail: 1, bubbles: true }));
    // However long a busy machine takes, the next tap is a quick one.
    Object.assign(window.lastTap ?? {}, { time: Number.MAX_VALUE });
    await page.pass(200);
  }
  // Four such labels are there before the taps, and each of the eight taps must add one.
  expect([page.text().match(/S\/N \d+/g)?.length, scroll.mock.calls.length]).toEqual([4 + 8, 0]);
});

test("Save waits for all three replies, which may come in any order among others", async () => {
  const page = await openDevicePage(LoadSettings, { commands: { $UARTSET: silent } });
  await page.pass(100);
  callJSResult("$IOSTATE,0;");
  await page.tap("Save");
  // The three commands are the queries of the opening. A reply to some other command doesn't stand
  // in for the missing one, so Save has written nothing yet.
  expect([page.sent.length, page.text().includes("please wait")]).toEqual([3, true]);
  callJSResult("$UARTSET,1~0~9600~8~1~78;");
  await page.pass(1000);
  await page.tap("Save");
  // The only port neither runs nor offers function 52, so loadPort finds none and the port goes
  // back with its own function 0.
  expect(page.sent.slice(3)).toEqual([
    "$WEGIHTCAL,500,0,1800,6000,3100,12000",
    "$UARTSET,1,0,9600,8,1,78",
    "$PREWEIGHT,0",
  ]);
});

test("the editor with models binds the tapped tile and the line", async () => {
  const [read] = readPorts(["2~52~9600~8~1~78"]) ?? [];
  if (!read) throw new Error("No port");
  const [port, model] = [ref(read), ref("1")];
  // The render function reads both refs and the handlers write them, so a tap goes out through the
  // update event and comes back as a new prop, as with v-model.
  const page = await openDevicePage(() =>
    h(ComConfig, {
      models: ["A", "B", "C"],
      model: model.value,
      modelValue: port.value,
      "onUpdate:model": (value) => (model.value = value),
      "onUpdate:modelValue": (value) => (port.value = value),
    }),
  );
  expect(page.text()).toMatch(/Model: B.*Load Sensor/s);
  await page.tap("C");
  await page.pick("Check digit", "Even parity check");
  expect([model.value, port.value.line.parity]).toEqual(["2", "69"]);
});
