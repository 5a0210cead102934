import { beforeEach, expect, inject, onTestFinished, test } from "vitest";
import { startProduct } from "../test/browser.ts";
import { countAll } from "../test/launch.ts";
import { type Safari, startSafari, withText } from "../test/safari.ts";

const ROAD = "[road]";
const MARKER = "[marker]";
const RECORDING = "[recording]";
const YESTERDAY = "[id$=btn-quickTime-5]";

/**
 * The title of an entry, what its page must show of the sample vehicle, and what is tapped first and may lead on to a
 * second page.
 */
type Room = [title: string, shows: string, first?: { taps: string[]; leadsOn?: true }];

/** An entry of each room of the device tool. */
const operations: Room[] = [
  ["IC card", "A. Serikov"],
  ["Mobile data", "iot.carrier"],
  ["Cameras", ROAD],
  ["BSD1", ROAD],
  ["System info", "A4-0012"],
  ["Storage", "HDD1"],
  ["Inputs", "Brake"],
  ["Temperature", "Freezer"],
  ["Serial ports", "MLK530"],
  ["Bluetooth", "D4:36:39:6A:10:2F"],
  ["Speeding", "85"],
];

let safari: Safari;

beforeEach(async ({ skip }) => {
  skip(!inject("hasSafari"));
  safari = await startSafari();
  onTestFinished(safari.end);
});

async function open(url: string) {
  // Back would leave the application to this page.
  await safari.open("data:text/html,Another page");
  await safari.open(url);
  await safari.run(countAll);
}

async function logInToRecorder() {
  const { url, recorder } = await startProduct();
  await open(url);
  await safari.tap("[id$=btn-login]");
  return recorder;
}

async function logInToPlatform() {
  // Only the first platform on a machine gets the port of its video.
  await open(inject("url"));
  await safari.tap(withText("Internet"));
  await safari.type("[placeholder='User name']", "manager");
  await safari.type("[placeholder=Password]", "manager-2024");
  await safari.tap("//button[contains(., 'Log in')]");
  await safari.find("#pages-home-index-btn-menu-0");
}

/** No other test changes this one. */
const VEHICLE = "581 ADK 02";

async function chooseVehicle() {
  await safari.tap("#pages-components-SearchInput-btn-search");
  await safari.tap("#pages-search-index-btn-carSearch");
  await safari.type("#src-views-carSearch-input-search", VEHICLE);
  await safari.tap("#src-views-carSearch-btn-submit");
  await safari.tap(`//*[starts-with(@id, 'src-views-carSearch-list-device-')][contains(., '${VEHICLE}')]`);
}

const showMenu = (name: "Home" | "Operations" | "Me") =>
  safari.tap(`//*[contains(@class, 'van-tabbar-item')][normalize-space()='${name}']`);

async function openEntry(title: string) {
  await safari.tap(withText(title));
  await safari.enterFrame();
}

/** The browser's own button. The shell takes the next press only once it has returned to its upper history entry. */
async function pressBack() {
  await safari.leaveFrame();
  await expect.poll(() => safari.run(() => history.state)).toBe("upper");
  await safari.back();
}

async function leaveEntry() {
  await pressBack();
  await expect
    .poll(() => safari.run(() => [location.pathname, document.querySelectorAll("iframe").length]))
    .toEqual(["/", 0]);
}

/** All that the page shows. */
const read = () =>
  safari.run(() => {
    const pen = new OffscreenCanvas(1, 1).getContext("2d") as OffscreenCanvasRenderingContext2D;
    /** The sample clip has grass there. */
    const showsRoad = (canvas: HTMLCanvasElement) => {
      if (canvas.width) pen.drawImage(canvas, canvas.width * 0.05, canvas.height * 0.5, 1, 1, 0, 0, 1, 1);
      const [, green = 0, blue = 0] = pen.getImageData(0, 0, 1, 1).data;
      return green > blue + 30;
    };
    return [
      document.body.textContent,
      ...[...document.querySelectorAll("input")].map(({ value }) => value),
      [...document.querySelectorAll("canvas")].some(showsRoad) && "[road]",
      document.querySelector(".leaflet-marker-icon") && "[marker]",
      document.querySelector("[id$=btn-play-0]") && "[recording]",
    ].join(" ");
  });

async function visit(rooms: Room[]) {
  for (const [title, shows, { taps = [], leadsOn } = {}] of rooms) {
    await openEntry(title);
    for (const control of taps) await safari.tap(control);
    await expect.poll(read).toContain(shows);
    if (leadsOn) {
      await pressBack();
      await safari.enterFrame();
      await safari.find(taps.at(-1) ?? "");
    }
    await leaveEntry();
  }
}

async function changeAccessPoint() {
  await openEntry("Mobile data");
  await expect.poll(read).toContain("iot.carrier");
  await safari.type("[id$=input-accessPoint]", "yard.apn");
  await pressBack(); // asks, as the change would be lost
  await safari.enterFrame();
  await safari.tap("//*[@role='dialog'][contains(., 'saved')]//button[1]");
  await safari.tap("//button[normalize-space()='Save']");
  await safari.find(withText("Setup succeeded"));
  await leaveEntry();
  await openEntry("Mobile data");
  await expect.poll(read).toContain("yard.apn");
}

test("over Wi-Fi a page of each room opens, Back leads out of it, and a Save is there on return", async () => {
  await logInToRecorder();
  await visit([
    ["Live view", ROAD],
    ["Playback", "07:30:00", { taps: ["[id$=btn-search]"] }],
  ]);
  await showMenu("Operations");
  await visit(operations);
  await changeAccessPoint();
});

/** Pictures come over FLV then, on a canvas. WebKit's build for Linux has no WebRTC anyway, Safari has. */
function switchOffWebRTC() {
  new MutationObserver(() => {
    Object.assign(document.querySelector("iframe")?.contentWindow ?? {}, { RTCPeerConnection: undefined });
  }).observe(document, { childList: true, subtree: true });
}

test("through the platform a page of each room opens, Back leads out of it, and a Save is there on return", async () => {
  await logInToPlatform();
  await safari.run(switchOffWebRTC);
  await chooseVehicle();
  await visit([
    ["Live view", ROAD],
    ["Live position", MARKER],
    ["Track playback", MARKER, { taps: [YESTERDAY, "[id$=trackPlay-btn-search]"], leadsOn: true }],
    ["Playback", RECORDING, { taps: [YESTERDAY, "[id$=video-btn-search]"], leadsOn: true }],
  ]);
  await showMenu("Me");
  await visit([["Add a vehicle", "Steppe Logistics", { taps: ["[id$=btn-selectOrgan]"], leadsOn: true }]]);
  await showMenu("Operations");
  await visit(operations);
  await changeAccessPoint();
});

test("a zone is dragged and saved, and a reload ends the calibration mode", async () => {
  const recorder = await logInToRecorder();
  await showMenu("Operations");
  await openEntry("Reversing camera");
  await safari.tap("//button[normalize-space()='Set area']");
  await expect.poll(read).toContain(ROAD); // without a picture nothing can be dragged
  // On the turned page, in shares of the picture.
  await safari.drag("#canvasPaint", [1 - 240 / 576, 242 / 704], [1 - 100 / 576, 200 / 704]);
  await safari.tap("//button[normalize-space()='Save']");
  await expect.poll(() => recorder.vehicle.query("$REARZONEPOS")).toMatch(/,(199|20[01])\*(99|10[01]),50[345]\*\d+;/);
  await pressBack();
  await leaveEntry();

  const mode = () => recorder.vehicle.query("$BSDCALIBMODE");
  await openEntry("BSD1");
  await expect.poll(mode).toBe("$BSDCALIBMODE,2,3;");
  await safari.reload();
  await expect.poll(mode).toBe("$BSDCALIBMODE,0,3;");
});

test("a picture is uploaded", async () => {
  const id = "#src-pagesE-views-photo-index-";
  await logInToPlatform();
  await safari.run(() => {
    location.hash = "pagesE/views/photo/index";
    // The chooser: a driven browser cancels it at once.
    HTMLInputElement.prototype.click = () => {};
  });
  await safari.tap(`${id}btn-addPhoto`);
  await safari.tap(withText("Choose from the album"));
  await safari.choose("input[type=file]", "src/sample/recorder/pictures/camera1.jpg");
  await safari.find(`${id}view-photoItem-0`);
});
