/*
 * Drives the live view in a real browser against the sample platform and checks both ends: what
 * the page shows, and which streams the media server still has. `openLiveView` logs in, opens a
 * vehicle and returns the helpers for both. `watchResources` runs ahead of the page's own scripts
 * and wraps the constructors of connections, sockets and workers and the request for the
 * microphone, so that `stillOpen` can name what hasn't been ended. The tests then leave the page
 * in several ways and expect both lists to become empty.
 */
import type { Frame } from "playwright-core";
import { expect, onTestFinished, test } from "vitest";
import { openPage, startProduct } from "../../../test/browser.ts";
import { almostLeave, chooseVehicle, leaveEntry, logInToPlatform, openEntry } from "../../../test/steps.ts";
import { showsRoad } from "../../../test/video/pixels.ts";
import { startSamplePlatform } from "../../sample/platform/platform.ts";

const WITH_H265 = { deviceId: "013930500262", deviceName: "174 CAD 02", devMaxChn: 4 };
const WITH_SIX_CAMERAS = { deviceId: "013930500786", deviceName: "322 HKM 02", devMaxChn: 6 };

declare const stillOpen: () => string[];

/** Runs before all else in the shell and in the online application. */
function watchResources() {
  // One question for each thing made, answered with its name while it is open and with false
  // afterwards. The closures keep the things alive, so nothing drops out of the list by being
  // collected.
  const made: (() => string | false)[] = [];
  const watch = <Thing extends object>(name: string, isOpen: (thing: Thing) => boolean) =>
    Reflect.set(
      globalThis,
      name,
      new Proxy(Reflect.get(globalThis, name), {
        // Only `new` is intercepted; constants such as `WebSocket.OPEN` and `instanceof` still
        // reach the real class.
        construct(target, args) {
          const thing = Reflect.construct(target, args) as Thing;
          made.push(() => isOpen(thing) && name);
          return thing;
        },
      }),
    );
  watch<RTCPeerConnection>("RTCPeerConnection", ({ signalingState }) => signalingState !== "closed");
  // States 0 and 1 are connecting and open. Sockets for other ends than FLV streams don't count.
  watch<WebSocket>("WebSocket", ({ url, readyState }) => url.includes(".flv") && readyState < 2);
  // A worker has no state that could be asked, so `terminate` below leaves a mark on it.
  watch<Worker>("Worker", (worker) => !("isEnded" in worker));
  const { terminate } = Worker.prototype;
  Worker.prototype.terminate = function () {
    terminate.call(Object.assign(this, { isEnded: true }));
  };
  const { getUserMedia } = MediaDevices.prototype;
  MediaDevices.prototype.getUserMedia = async function (constraints) {
    const stream = await getUserMedia.call(this, constraints);
    // A stream stays active until its last track has ended.
    made.push(() => stream.active && "microphone");
    return stream;
  };
  Object.assign(globalThis, { stillOpen: () => made.flatMap((nameIfOpen) => nameIfOpen() || []) });
}

async function openLiveView(plate: string) {
  const page = await openPage((await startProduct()).url, { permissions: ["microphone"] });
  // An init script works from the next load on, and this page is loaded already, hence the reload.
  await page.addInitScript(watchResources);
  await page.reload();
  await logInToPlatform(page);
  await chooseVehicle(page, plate);
  // Waited for before the entry is opened, or a quick offer would be missed. Its address tells
  // where the media server is.
  const offer = page.waitForRequest(/\/webrtc\?/);
  const online = await openEntry(page, "Live view", "home");
  const { origin } = new URL((await offer).url());
  return {
    page,
    online,
    tap: (name: string) => online.click(`#src-views-realVideo-btn-${name}`),
    server: async () => (await fetch(`${origin}/status`)).json(),
    // The shell and the online application are separate frames, each with its own list.
    leftOpen: async () => (await Promise.all(page.frames().map((frame) => frame.evaluate(() => stillOpen())))).flat(),
  };
}

const liveTiles = (online: Frame) => online.locator(".live.on").count();

test("pictures come over WebRTC, a snapshot is saved, a camera is heard, and the voice reaches the platform", async () => {
  const { page, online, tap, server, leftOpen } = await openLiveView("137 BMF 02");
  await expect.poll(() => liveTiles(online)).toBe(4);
  // On a busy machine a first start may fall back, so the channel is opened until it doesn't.
  while (await online.locator("#play1 + [data-flv-host]").count()) {
    await tap("videoSwitch");
    await expect.poll(server).toMatchObject({ streams: [] });
    await tap("videoSwitch");
    await expect.poll(() => liveTiles(online)).toBe(4);
  }
  await expect.poll(() => showsRoad(online, "#play1")).toBe(true);

  // The wait begins before the tap, since the download may start at once.
  const saved = page.waitForEvent("download");
  await tap("snapshot");
  expect((await saved).suggestedFilename()).toMatch(/^snapshot_CH1_.*\.jpg$/);

  await tap("audio-bottom");
  const heard = () => online.locator("#audio-tree").evaluate((sound: HTMLMediaElement) => sound.currentTime);
  await expect.poll(heard).toBeGreaterThan(0);

  await tap("speaker-bottom");
  await expect.poll(async () => (await server()).voiceBytes).toBeGreaterThan(8000);
  // Shows that the watch does notice the microphone; without this the empty list at the end would
  // prove little.
  expect(await leftOpen()).toContain("microphone");
  // The phone's back key gives the page no time to clean up.
  await leaveEntry(page);
  await expect.poll(server).toMatchObject({ streams: [] });
  expect(await leftOpen()).toEqual([]);
});

test("H.265 shows through the fallback; twenty changes, page turns and openings leave nothing open", async () => {
  const { page, online, tap, server, leftOpen } = await openLiveView(WITH_H265.deviceName);
  await expect.poll(() => liveTiles(online)).toBe(4);
  await expect.poll(() => showsRoad(online, "#play4 + [data-flv-host] canvas")).toBe(true);

  // Even rounds take the vehicle with six cameras and odd ones the other, which is open at first,
  // so every round is a change.
  for (let round = 0; round < 20; round++) {
    const vehicle = round % 2 ? WITH_H265 : WITH_SIX_CAMERAS;
    await online.evaluate((deviceData) => {
      // Reaches the store through the application that Vue keeps on its root element, as a test
      // has no other way in from here.
      const { $pinia } = Reflect.get(document.querySelector("#app") as Element, "__vue_app__").config.globalProperties;
      Object.assign($pinia.state.value.car, { deviceData });
    }, vehicle);
    await expect.poll(async () => (await server()).streams).toContain(`${vehicle.deviceId}_1_video`);
    if (vehicle === WITH_SIX_CAMERAS) await online.getByLabel("Next").click();
    // Only this round waits for the pictures; the others go on while players are still starting,
    // which is when something is easily left behind.
    if (round === 9) await expect.poll(() => liveTiles(online)).toBe(4);
    await tap(round % 3 ? "audio-bottom" : "speaker-bottom");
    // Rounds 3, 7, 11, 15 and 19 go on to leave the page and count what is open.
    if (round % 4 !== 3) continue;
    await tap("deviceStatus");
    await expect.poll(server).toMatchObject({ streams: [] });
    await expect.poll(leftOpen).toEqual([]);
    await online.getByText("Back").click();
    // Attached is enough, because the fallback hides the video element.
    await online.waitForSelector("#play1", { state: "attached" });
  }
  await expect.poll(async () => (await server()).streams).not.toEqual([]);
  await online.evaluate(() => Reflect.set(globalThis, "isFormer", true));
  await almostLeave(page);
  await online.waitForFunction(() => !("isFormer" in globalThis)); // it has ended, and begun anew
  await expect.poll(async () => (await server()).streams).not.toEqual([]);
  // A reload without any goodbye must end the streams too.
  await page.reload();
  await expect.poll(server).toMatchObject({ streams: [] });
});

test("another site opens the live view and the playback by their addresses, and the live view leaves no camera on", async () => {
  const platform = await startSamplePlatform();
  onTestFinished(() => platform.close());
  const cameras = () => platform.streams.status().streams.filter((name) => name.endsWith("_video"));
  const token = platform.sessions.open(platform.users[0] as never, "json");
  // Names camera 2 alone, so the one picture to wait for is `#play2` or the fallback's canvas.
  const query = `la=en&ip=127.0.0.1&port=${platform.port}&token=${token}&deviceId=013930500131&nChnList=2`;
  const page = await openPage();
  const picture = page.locator("#play2:visible, [data-flv-host] canvas");
  const open = async (kind: string) => {
    await page.goto(new URL(`/online.html?${kind}&${query}`, page.url()).href);
    await picture.waitFor();
    await expect.poll(() => showsRoad(page.mainFrame(), "#play2:visible, [data-flv-host] canvas")).toBe(true);
    expect(await page.getByText("Back").count()).toBe(0);
  };
  await open("hash=business&pageTypeName=playBack");
  await open("hash=realVideo&terminalType=h5");

  const toggle = page.locator("[id$=btn-videoSwitch]");
  // The stop is made while nothing can be sent, so the stream ends only if it is sent again later.
  await page.context().setOffline(true);
  await toggle.click();
  await page.context().setOffline(false);
  await expect.poll(cameras).toEqual([]);
  await toggle.click();
  await picture.waitFor();
  await expect.poll(cameras).toEqual(["013930500131_2_video"]);
  await page.goto("about:blank");
  await expect.poll(cameras).toEqual([]);
});
