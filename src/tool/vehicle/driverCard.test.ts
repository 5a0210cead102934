// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage } from "../../../test/devicePage.ts";
import { callJSResult } from "../host/answers.ts";
import { cacheText, cardOf, cardSetting, readCard } from "./driverCard.ts";
import IcCard from "./IcCard.vue";

test.each([
  ["L,2031-12-31,Q,2005-03-7,$&,1,A\x01,男,4 stars,x", "L,31-12-31,Q,5-03-7,$&,1,A,男,4 stars,x", "男,4"],
  ["L,,Q,25-3-7,N,1,A,?,", "L,,Q,25-3-7,N,1,A,女,", "女,0"],
])("the card %j is written as %s", (fields, written, cachedEnd) => {
  const card = readCard(`$TXTGET,<EXTIC2,${fields}>;`) ?? cardOf([]);
  expect(cardSetting(card)).toEqual([`$TXTSET,<EXTIC2,${written}>`]);
  expect(cacheText(card).split(",").slice(7).join()).toBe(cachedEnd);
});

test.each([",", ";", ">"])("%s in a field is refused", (name) => {
  expect(cardSetting({ ...cardOf([]), name })).toBeNull();
});

test("a changed card goes to the shell, then to the recorder, and comes back; other long replies don't fill it", async () => {
  const page = await openDevicePage(IcCard);
  callJSResult(page.vehicle.query("$SYSTEMINFO") ?? "");
  await page.pick("Driving license validity period", "2030");
  document.querySelectorAll<HTMLElement>("#icCard-rate [role=radio]")[2]?.click();
  await page.tap("Save");
  const rest = "QC-5520931,2028-6-30,A. Serikov,10427,Almaty Transport Office,男,3";
  expect(page.posted.slice(1)).toEqual([
    { code: 10006, send: { eventId: 2, data: { cmds: `AB 204817,2030-12-31,${rest}` } } },
    { code: 10002, send: `$TXTSET,<EXTIC2,AB 204817,30-12-31,${rest.replace("2028", "28")}star>` },
  ]);
  expect(page.vehicle.query("$TXTGET,<EXTIC2")).toBe(`$TXTGET,<EXTIC2,AB 204817,2030-12-31,${rest}star>;`);
});

const commands = { $TXTGET: "$TXTGET,Fail;" };

test("without a card the page asks for one, also after Query, and an empty form isn't saved", async () => {
  const page = await openDevicePage(IcCard, { commands, firstWait: 2100 });
  expect(page.text()).toContain("Please insert the IC card");
  await page.tap("Save");
  expect(page.posted).toHaveLength(1);
  await page.pass(1000);
  await page.tap("Query");
  await page.pass(100);
  expect(page.text()).toContain("Please insert the IC card");
});

const icInfo = Buffer.from("L,2025-2-30,Q,2025-3-7,Ли,1,A,男,3").toString("base64").replaceAll("=", "");

test("without a card the shell's copy is offered, less its impossible dates", async () => {
  const page = await openDevicePage(IcCard, { commands, start: { appType: "2", icInfo }, firstWait: 2500 });
  document.querySelector<HTMLElement>(".van-dialog__confirm")?.click();
  await page.pass(0);
  await page.tap("Save");
  expect(page.sent.at(-1)).toBe("$TXTSET,<EXTIC2,L,,Q,25-3-7,Ли,1,A,男,3>");
});

test("a copy that the user has chosen can be edited at once, and only Query puts the card in its place", async () => {
  const page = await openDevicePage(IcCard, { start: { appType: "2", icInfo }, delay: 3000, firstWait: 2500 });
  const name = () => page.row("Driver name").querySelector("input")?.value;
  const isLocked = () => document.querySelector<HTMLElement>(".form")?.inert;
  callJSResult(`$OTHER${",1".repeat(12)}>;`);
  expect(isLocked()).toBe(true);
  document.querySelector<HTMLElement>(".van-dialog__confirm")?.click();
  await page.pass(0);
  expect(isLocked()).toBe(false);
  await page.pass(15_000);
  expect([name(), page.text().includes("Please insert")]).toEqual(["Ли", false]);
  await page.tap("Query");
  await page.pass(3500);
  expect(name()).toBe("A. Serikov");
});
