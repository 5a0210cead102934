// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { openOnlinePage } from "../../../test/onlinePage.ts";
import { QlcsErrorRequestSchema } from "../../protocol/platform/gen/platform_pb.ts";
import { DeviceCurdRequestSchema } from "../../protocol/platform/gen/provisional_pb.ts";
import { decodeMessage, encodeMessage } from "../../protocol/platform/messages.ts";
import { phoneNetwork } from "../../ui/phoneNetwork.ts";

test("the form asks for what is missing, survives the fleet picker, and adds the vehicle once", async () => {
  const page = await openOnlinePage("");
  // Set before the form is opened, as the dates on offer depend on it. Months count from 0 here,
  // so this is the 6th of May.
  vi.setSystemTime(new Date(2025, 4, 6, 7, 8, 9));
  await page.router.replace("/carAdd");
  await page.pass();
  // Gives the toast that stands after the tap, or undefined when there is none.
  const confirm = () => page.tap("-btn-confirm").then(page.toast);
  let sent: object | undefined;

  // The faults are told one at a time, in the order in which `firstFault` checks them, so each
  // field filled in uncovers the next message.
  expect(await confirm()).toBe("The device ID must not be empty");
  await page.type("-inputDeviceId", "013900000001");
  expect(await confirm()).toBe("The plate number must not be empty");
  await page.type("-inputDeviceName", "777 NEW 02");
  expect(await confirm()).toBe("The video channels must not be empty");
  await page.type("-inputChannel", "8");
  expect(await confirm()).toBe("The organisation must not be empty");

  // The first visit to the picker ends without a choice. The fields typed so far have to outlast
  // both visits, as what is sent in the end shows.
  await page.tap("-selectOrgan");
  await page.back();
  for (const id of ["selectOrgan", "fleetItem-0", "select-1", "proto2019", "expirationTime"]) await page.tap(`-${id}`);
  const firstOf = (column: number) => document.querySelectorAll(".van-picker-column")[column]?.querySelector("li");
  await page.tap(firstOf(0) as HTMLElement);
  await page.pass(500);
  // The first year on offer is 2024, and its months begin with May, so the range reaches back one
  // year from the clock set above.
  expect(firstOf(1)?.textContent).toBe("05");
  await page.tap(document.querySelector(".van-picker__confirm") as HTMLElement);

  // A second tap while the platform is slow adds nothing.
  page.platform.onRequest = (name, body) => {
    // Returning nothing lets the platform answer as usual, while a promise holds the answer back
    // until it resolves.
    if (name !== "DeviceCurd") return;
    sent = decodeMessage(DeviceCurdRequestSchema, body).deviceInfo;
    return new Promise((resolve) => setTimeout(resolve, 3000));
  };
  for (const _ of Array(2)) expect(await confirm()).toBeUndefined();
  await page.pass(3000);
  expect(page.toast()).toBe("Vehicle added");
  page.platform.onRequest = () => true;
  expect(sent).toMatchObject({
    deviceName: "777 NEW 02",
    parentNode: { nodeId: 11, nodeName: "Almaty city buses", nodeType: 1 },
    maxChn: 8,
    protoType: 1,
    expirationTime: expect.stringMatching(/^2024-05-06 07:08:/),
  });
  // The sample platform now knows this device id and refuses it a second time.
  expect(await confirm()).toBe("This device has been added already");

  // The platform's reply has the fields of an error, also when all went well.
  for (const [fields, told] of [
    [{ errCode: 200 }, "Vehicle added"],
    [{ errCode: 7, errDes: "No more vehicles" }, "No more vehicles"],
  ] as const) {
    // Built by hand, since the sample platform wouldn't give these answers to a repeated id. An
    // `errCode` of 200 means success, and another code is told by its own `errDes`.
    const reply = { statusCode: 200, data: encodeMessage(QlcsErrorRequestSchema, fields), header: {} };
    vi.mocked(phoneNetwork.request).mockReturnValueOnce({ done: Promise.resolve(reply), abort() {} });
    expect(await confirm()).toBe(told);
  }
  // Code 70013 tells the shell that the page is left. Adding a vehicle doesn't do that, so the
  // form stays open.
  expect(page.posted.some(({ code }) => code === 70013)).toBe(false);
});

test("a vehicle is added to a company by its serial number; after a silence it may have been", async () => {
  const page = await openOnlinePage("carAdd");
  const confirm = () => page.tap("-btn-confirm").then(page.toast);
  await page.type("-inputDeviceId", "1");
  await page.tap("-deviceSnType");
  expect(await confirm()).toBe("The device SN must not be empty");
  // With its blank this has 11 characters and would pass. It is trimmed before it is measured,
  // which leaves 10, one too few.
  await page.type("-inputSN", "CM01234567 ");
  expect(await confirm()).toBe("The SN must have at least 11 characters");
  await page.type("-inputSN", " CM012345678 ");
  await page.type("-inputChannel", "6");
  await page.tap("-selectOrgan");
  await page.tap("-select-0");
  expect(await confirm()).toBe("Vehicle added");
  expect(page.platform.vehicles.at(-1)).toMatchObject({ deviceSn: "CM012345678", channels: 6, fleet: { id: 1 } });

  // False leaves the request without an answer. The vehicle may then exist all the same, so the
  // text differs from that of a plain failure.
  page.platform.onRequest = (name) => name !== "AddDeviceBySn";
  await confirm();
  await page.pass(60_000);
  expect(page.toast()).toMatch(/^No answer/);
  const refusal = Promise.resolve({ statusCode: 403, data: new Uint8Array(), header: {} });
  // In both cases it is certain that nothing was added: one request never went out, and the other
  // was refused.
  for (const done of [Promise.reject({ isUnsent: true }), refusal]) {
    vi.mocked(phoneNetwork.request).mockReturnValueOnce({ done, abort() {} });
    expect(await confirm()).toBe("The vehicle could not be added");
  }

  // Who leaves meanwhile hears of it first, as nobody else could tell.
  await confirm();
  await page.back();
  const isLeft = () => page.posted.some(({ code }) => code === 70013);
  await page.pass(15_000);
  // The message about the missing answer is shown while the page is still there, and the shell is
  // told to close it within the 2 s that follow.
  expect([page.toast(), isLeft()]).toEqual([expect.stringMatching(/time/i), false]);
  await page.pass(2000);
  expect(isLeft()).toBe(true);
});

test("the picker lists groups only, and goes up to the root as a row", async () => {
  const page = await openOnlinePage("carFleet");
  const rows = () =>
    [...document.querySelectorAll("[id*=fleetItem]")].map((row) => row.textContent.split("[")[0]?.trim());
  // Two taps go down a level each. The third meets a fleet without sub-fleets, which gives the
  // hint and leaves the rows as they were.
  for (const _ of Array(3)) await page.tap("-fleetItem-0");
  expect([rows(), page.toast()]).toEqual([["Aktau tankers", "Atyrau tankers"], "This fleet has no sub-fleets"]);
  await page.tap("-btn-lastLevel");
  expect(rows()).toHaveLength(6);
  await page.tap("-btn-lastLevel");
  expect(rows()).toEqual(["Steppe Logistics"]);
});

test("the administrator's root is opened at once and never offered", async () => {
  const page = await openOnlinePage("carFleet", { init: { rootNode: { id: 1, text: "superman" } } });
  // The list already starts with the companies below this root, so going up stays where it is and
  // gives the hint.
  await page.tap("-btn-lastLevel");
  expect(page.text("-fleetItem-0")).toContain("Caspian");
  expect(page.toast()).toBe("This is the top company already");
});
