// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { openDevicePage, silent } from "../../../test/devicePage.ts";
import { LOST } from "../../protocol/recorder/ledger.ts";
import { callJSResult, callJSResult_Status } from "../host/answers.ts";
import { postAN } from "../host/postAN.ts";
import { useCarStore } from "../stores.ts";
import CarInfo from "./CarInfo.vue";
import CarInfoCompany from "./CarInfoCompany.vue";
import { readRegistration, registrationSetting } from "./registration.ts";
import * as restrictions from "./restrictions.ts";

const param = "CarInfo@$BUS@0@2";
const commands = { $BUS: "$BUS,7,0139,A1,8,75,70,VIN,N3,E1,x,y;" };

test.each([
  ["7,139,A1,8,a,b", "$BUS,7,139,A1,9,a,b"],
  ["7,139,A1,", "$BUS,7,139,A1,0"],
  ["7,139,A1,red", "$BUS,7,139,A1,red"],
  ["7,139,A1", "$BUS,7,139,A1"],
  ["7,139", undefined],
])("the record %s goes back as %s", (fields, text) => {
  const record = readRegistration(fields.split(","));
  expect(record && registrationSetting("$BUS", record)?.[0]).toBe(text);
});

test("over Wi-Fi a new number goes out at once with the hidden fields, but not before the reply or with a separator", async () => {
  const page = await openDevicePage(CarInfo, { start: { param }, commands, firstWait: 0 });
  await page.tap("Save");
  await page.pass(1000);
  callJSResult("$SUPPORTFUNCTION,1,2,3,4;");
  expect(document.querySelectorAll("input")).toHaveLength(3);
  await page.type("License plate number", "A,1");
  await page.tap("Save");
  await page.pass(1000);
  await page.type("License plate number", "A1");
  await page.type("Vehicle ID", "12");
  await page.tap("Save");
  expect(page.sent).toEqual(["$BUS", "$BUS,7,12,A1,9,75,70,VIN,N3,E1,x,y"]);
});

test("where the edition demands a whole VIN, a short one isn't saved", async () => {
  vi.spyOn(restrictions, "restricted").mockReturnValue({ carInfo: { vim: { enable: true, length: 17 } } });
  const page = await openDevicePage(CarInfo, { start: { param, la: "zh" }, commands });
  document.getElementById("confrimBtn")?.click();
  await page.pass(1000);
  expect(document.querySelector("[role=alert]")?.textContent).toContain("17");
  const vin = document.getElementById("src-views-CarInfo-input-vin") as HTMLInputElement;
  vin.value = "V".repeat(17);
  vin.dispatchEvent(new Event("input"));
  document.getElementById("confrimBtn")?.click();
  expect(page.sent).toEqual(["$BUS", `$BUS,7,0139,A1,9,75,70,${vin.value},N3,E1,x,y`]);
});

test("the company's page only shows", async () => {
  await openDevicePage(CarInfoCompany, { start: { param, la: "zh" }, commands });
  expect([...document.querySelectorAll("input[readonly]")]).toHaveLength(8);
  expect(document.getElementById("src-views-CarInfoCompany-btn-deviceColor")?.textContent).toContain("其");
});

/** Through a platform, up to the confirmed change of the number; the test gives the result. */
async function changeNumber() {
  const page = await openDevicePage(CarInfo, { start: { param, appType: "2" }, commands });
  const car = useCarStore();
  car.setDeviceId("139");
  const addressed: string[] = [];
  vi.spyOn(postAN, "ANsendSetting").mockImplementation(() => void addressed.push(car.deviceId));
  await page.type("Vehicle ID", "0012");
  await page.tap("Save");
  await page.pass(500);
  expect(addressed).toEqual([]);
  await page.tap("Confirm");
  expect([addressed, car.deviceId]).toEqual([["139"], "012"]);
  const toShell = () => page.posted.flatMap((message) => (message.code === 10006 ? message.send : []));
  expect(toShell()).toEqual([
    { eventId: 1, data: { deviceId: "012", deviceName: "A1" } },
    { eventId: 3, data: {} },
  ]);
  page.sent.length = 0;
  return { page, car, toShell };
}

test.each([
  ["Success", undefined, "012", "Setup succeeded"],
  ["Fail", 1, "139", "Setup failed"],
])("a new number that ends in %s needs no wait", async (result, code, deviceId, toast) => {
  const { page, car, toShell } = await changeNumber();
  callJSResult_Status(result, code);
  await page.pass(20_000);
  expect(page.text()).toContain(toast);
  expect(page.sent).toEqual([]);
  expect(car.deviceId).toBe(deviceId);
  expect(toShell().findLast(({ eventId }) => eventId === 1)?.data).toMatchObject({ deviceId });
});

test.each([20, LOST, undefined])("after %s only a reply under the new number is a success", async (timeout) => {
  const { page, car } = await changeNumber();
  page.vehicle.change("$BUS", silent);
  if (timeout) callJSResult_Status("Fail", timeout);
  await page.pass(12_500);
  expect(page.text()).not.toMatch(/Setup (succeeded|failed)/);
  callJSResult("$BUS,7,0012,A1,1;");
  await page.pass(10_000);
  expect(page.text()).toContain("Setup succeeded");
  expect([page.sent, car.deviceId]).toEqual([["$BUS", "$BUS"], "012"]);
});

test("a recorder that stays away is asked for five seconds, and then by Query", async () => {
  const { page } = await changeNumber();
  page.vehicle.change("$BUS", silent);
  await page.pass(16_000);
  expect(page.sent).toHaveLength(4);
  expect(page.text()).toContain("Query failed");
  page.vehicle.change("$BUS", "$BUS,7,0012,A1,1;");
  await page.tap("Query");
  await page.pass(500);
  expect(page.text()).toContain("Setup succeeded");
});

test("through a platform a vehicle keeps some number", async () => {
  const page = await openDevicePage(CarInfo, { start: { param, appType: "2" }, commands });
  useCarStore().setDeviceId("139");
  page.sent.length = 0;
  await page.type("Vehicle ID", "");
  await page.tap("Save");
  expect([page.sent, page.text()]).toEqual([[], expect.stringContaining("Please enter Vehicle ID")]);
});

test("through a platform Query reads all anew, also when the answer takes four seconds", async () => {
  const page = await openDevicePage(CarInfo, { start: { param, appType: "2" }, commands, delay: 4000 });
  await page.pass(5000);
  await page.type("License plate number", "B2");
  page.row("License plate number").click();
  await page.tap("Query");
  await page.pass(4200);
  expect(page.row("License plate number").querySelector("input")?.value).toBe("A1");
});

test("a plate that is typed while the number is read again can't be lost: the form waits for the reply", async () => {
  const page = await openDevicePage(CarInfo, { start: { param }, commands, delay: 3000, firstWait: 4000 });
  await page.tap("Query");
  expect(page.row("License plate number").closest("[inert]")).not.toBeNull();
  await page.pass(3200);
  expect(page.row("License plate number").closest("[inert]")).toBeNull();
  await page.type("License plate number", "B2");
  callJSResult(commands.$BUS); // nobody has asked for it
  await page.pass(0);
  expect(page.row("License plate number").querySelector("input")?.value).toBe("B2");
});
