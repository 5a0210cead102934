// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { h } from "vue";
import { openDevicePage, silent } from "../../../test/devicePage.ts";
import { callJSResult } from "../host/answers.ts";
import DiskStatus from "./DiskStatus.vue";
import SystemInfo from "./SystemInfo.vue";
import TextOverflow from "./TextOverflow.vue";
import TextSend from "./TextSend.vue";

const byId = <Kind = HTMLButtonElement>(id: string) => document.getElementById(id) as Kind;

test("the system's AI rows are those with a value, and other replies change nothing", async () => {
  const page = await openDevicePage(SystemInfo);
  const aiRows = () => [...document.querySelectorAll("[id*=cell-aiInfo]")].map(({ id }) => id.at(-1)).join("");
  callJSResult("$UARTSET,a*b;");
  await page.pass(0);
  expect(aiRows()).toBe("012456");
  callJSResult(`$SYSTEMINFO,k*M*x,${",".repeat(11)}k*code,k*,none,k*id;`);
  await page.pass(0);
  expect(aiRows()).toBe("0");
  expect(page.row("Device model").textContent).toBe("Device modelM");
});

const format = (index: number) => byId(`src-views-DiskStatus-btn-setting-${index}`);
const hasSpinner = () => document.body.classList.contains("van-toast--unclickable");

test("a disk is formatted to its end, while the list stays and no second run can begin", async () => {
  const page = await openDevicePage(DiskStatus, { firstWait: 1200 });
  const card = () => byId("src-views-DiskStatus-component-diskItem-2").textContent.replace(/\s+/g, " ");
  expect(card()).toContain("Disk status: Unformatted");
  format(2).click();
  await page.pass(2500);
  expect(card()).toContain("Usage state: Formatting");
  expect(format(0).disabled).toBe(true);
  await page.pass(7000);
  expect(page.text()).toContain("Disaster recovery Format successful");
  expect(card()).toMatch(/Disk status: Normal.*Remaining capacity: 59.5G/s);
  expect(page.sent.slice(2, 5)).toEqual(["$FORMAT,4", "$FORMATSTATUS", "$DISKSTATUS"]);
  expect(format(0).disabled).toBe(false);
});

test("on a slow line a late answer about one disk doesn't end the run of the next", async () => {
  const page = await openDevicePage(DiskStatus, { firstWait: 8000, delay: 6000 });
  for (const [index, disk] of ["HDD", "SD1"].entries()) {
    format(index).click();
    await page.pass(14_500);
    expect(page.text()).toContain(`${disk} Format successful`);
  }
});

test("a run without an end says so at its 30th tick, and the lists are read again; an unknown disk has none", async () => {
  const commands = {
    $DISKMANAGE: "$DISKMANAGE,HDD1*DiskNormal*1G*1G,USB*odd;",
    $FORMATSTATUS: "$FORMATSTATUS,1,2,1,1,1;",
    $DISKSTATUS: silent,
  };
  const page = await openDevicePage(DiskStatus, { commands });
  expect(format(1).disabled).toBe(true);
  format(0).click();
  await page.pass(59_000);
  expect(hasSpinner()).toBe(true);
  const asked = page.sent.length;
  await page.pass(30_000);
  expect(hasSpinner()).toBe(false);
  expect(page.sent.filter((command) => command === "$FORMATSTATUS")).toHaveLength(30);
  expect(page.text()).toContain("HDD1: the device didn't answer how the formatting ended");
  expect(page.sent.slice(asked)).toEqual(["$FORMATSTATUS", "$DISKMANAGE", "$DISKSTATUS", "$DISKSTATUS"]);
});

test("through a platform no disk can be formatted", async () => {
  await openDevicePage(DiskStatus, { start: { appType: "2" } });
  expect(format(0).disabled).toBe(true);
});

test("the console sends what is typed, with the marks in the order of their ticking, and shows every reply", async () => {
  const page = await openDevicePage(TextSend, { start: { appType: "2" } });
  const input = byId<HTMLTextAreaElement>("src-views-plaseThree-TextSend-btn-send-input");
  const reply = byId<HTMLTextAreaElement>("src-views-plaseThree-TextSend-lang-receive-message");
  input.value = " $WEB3VERSION,a;b ";
  input.dispatchEvent(new Event("input"));
  await page.tap("Query");
  await page.pass(1000);
  expect(reply.value).toBe("$WEB3VERSION,TVK3.1.4;");
  for (const box of [...document.querySelectorAll<HTMLElement>(".van-checkbox")].reverse()) {
    box.click();
    await page.pass(0);
  }
  await page.tap("Settings");
  expect(page.posted.at(-1)).toEqual({ code: 10002, send: "$WEB3VERSION,a;b", textMark: [3, 2] });
  expect(reply.value).toBe("");
  expect(page.text()).toContain("Setup succeeded");
});

test.each([
  [40, true],
  [0, false],
])("without a length, a text that stands %i px over its lines has a toggle: %s", async (height, hasToggle) => {
  vi.spyOn(Element.prototype, "scrollHeight", "get").mockReturnValue(height);
  const page = await openDevicePage(() => h(TextOverflow, { text: "twelve chars" }));
  expect(page.text().includes("Expand")).toBe(hasToggle);
});

test("a long text unfolds", async () => {
  const onToggle = vi.fn();
  const page = await openDevicePage(() => h(TextOverflow, { text: "twelve chars", maxLength: 10, onToggle }));
  await page.tap("Expand");
  expect(onToggle).toHaveBeenCalledExactlyOnceWith(true);
  expect(byId("src-components-Text-TextOverflow-lang-content").className).toBe("");
  expect(page.text()).toContain("Collapse");
});
