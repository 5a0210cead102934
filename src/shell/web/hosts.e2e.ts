/*
 * Runs the product in a browser against a sample recorder and checks what the hosted tool gets
 * back. Before each test the product is started, the recorder logged in to and the tool's frame
 * opened. Tests that expect an answer first put listeners in place of the page's callbacks, then
 * post a message or let the recorder speak, and then wait for the matching call. That order
 * matters, since a call made before the listeners stand is not in their list.
 */
import type { Frame, Page } from "playwright-core";
import { beforeEach, expect, test } from "vitest";
import { logInToRecorder, openEntry, openPage, startProduct } from "../../../test/browser.ts";
import type { HostCallbacks, ToolMessage } from "../../protocol/host.ts";
import type { SampleRecorder } from "../../sample/recorder/recorder.ts";

let recorder: SampleRecorder;
let page: Page;
let tool: Frame;

beforeEach(async () => {
  const product = await startProduct();
  recorder = product.recorder;
  page = await openPage(product.url);
  await logInToRecorder(page);
  tool = await openEntry(page, "Mobile data");
  await tool.getByLabel("Access point").waitFor();
});

type Name = keyof HostCallbacks;
/**
 * Exists only in the tool's frame, where `hear` sets it as a global. Declared here so that code
 * sent to the browser compiles.
 */
declare const heard: [name: Name, ...args: unknown[]][];

/** Takes the place of the page's own functions. */
const hear = (...names: Name[]) =>
  tool.evaluate((names) => {
    // Each use of `hear` starts a new list, so name all callbacks of a test in one go.
    const calls: typeof heard = [];
    const listeners = names.map((name) => [name, (...args: unknown[]) => calls.push([name, ...args])]);
    Object.assign(globalThis, { heard: calls }, Object.fromEntries(listeners));
  }, names);

/**
 * Sent from inside the frame, and delivered only if the parent has the frame's own origin.
 */
const post = (message: ToolMessage) =>
  tool.evaluate((posted) => parent.postMessage({ posted }, location.origin), message);

/** The first call of a function whose first arguments are these. */
async function call(name: Name, ...args: unknown[]) {
  // Compares with `===`, so only plain values can be asked for, not objects. Found calls stay in
  // the list: asking for the same again gives the same call.
  const found = await tool.waitForFunction(
    (wanted) => heard.find((call) => wanted.every((value, index) => call[index] === value)),
    [name, ...args],
  );
  return (await found.jsonValue()) as (typeof heard)[number];
}

test("a menu entry opens the tool with the recorder's values", async () => {
  const values = await tool
    .locator("input")
    .evaluateAll((inputs) => (inputs as HTMLInputElement[]).map(({ value }) => value));
  expect(values).toContain("*99#");
});

test("a reply reaches the page as the recorder sent it", async () => {
  await hear("callJSResult");
  // Quotes, backslashes, a line break, a closing script tag and a placeholder would all be altered
  // if the reply were pasted unescaped into a script.
  const reply = `$NOTE,"a",'b',\\c\\,\r\nd</script>,\${e},张;`;
  recorder.say(reply);
  await call("callJSResult", reply);
});

test("live pictures arrive by channel", async () => {
  const [main, sub] = [1, 2];
  await hear(`callJSResult_realVideoStream_${main}`, `callJSResult_realVideoStream_${sub}`);
  const before = Date.now();
  await post({ code: 10004, send: { eventId: 2, data: { playArr: [{ ch: main }, { ch: sub, streamType: 1 }] } } });
  const [, , hex, payloadType, ch, kind, cameAt] = await call(`callJSResult_realVideoStream_${main}`, 200);
  expect(hex).toMatch(/^00000001/);
  expect([payloadType, ch, kind]).toEqual([99, main, 0]);
  expect(cameAt).toBeGreaterThanOrEqual(before);
  expect((await call(`callJSResult_realVideoStream_${sub}`, 200)).slice(3, 6)).toEqual([98, sub, 0]);
});

const day = { alarmFlag: 0, resourceType: 0, streamType: 1, storageType: 0 };
const noon = { ...day, logicalChannel: 1, startTime: "24-05-09-12-30-15", endTime: "24-05-09-12-31-00" };

test("a recording is found and played", async () => {
  await hear("callJSResult_VideoList", "callJSResult_historyVideoStream");
  // The hour from 12:00 to 13:00 encloses the recording of 12:30:15 to 12:31:00, and exactly one
  // result must come back.
  const search = { ...noon, startTime: "24-05-09-12-00-00", endTime: "24-05-09-13-00-00" };
  await post({ code: 10004, send: { eventId: 1, data: search } });
  expect((await call("callJSResult_VideoList", 200))[2]).toMatchObject([
    { logicalChannel: 1, startTime: noon.startTime, endTime: noon.endTime },
  ]);
  await post({ code: 10004, send: { eventId: 4, data: { ...noon, status: false } } });
  expect((await call("callJSResult_historyVideoStream", 200))[2]).toMatch(/^00000001/);
});

test("a recording is downloaded", async () => {
  await hear("callJSResult_downloadFile");
  // Listens before posting, because a download that starts earlier would be missed.
  const saved = page.waitForEvent("download");
  await post({ code: 10004, send: { eventId: 4, data: { ...noon, status: true, fileSize: 1 } } });
  await call("callJSResult_downloadFile", 402, "已完成");
  expect((await saved).suggestedFilename()).toMatch(/\.mp4$/);
});

test("the parameter file is exported, shared and imported", async () => {
  await hear("callJSResult_importAndExport");
  const file = (eventId: 0 | 1 | 2) => post({ code: 10005, send: { eventId, data: {} } });
  await file(1);
  await call("callJSResult_importAndExport", 201);
  expect((await call("callJSResult_importAndExport", 200))[2]).toContain("[UserConfig]");
  const shared = page.waitForEvent("download");
  await file(2);
  expect((await shared).suggestedFilename()).toBe("UserCfg.ini");
  await file(0);
  await call("callJSResult_importAndExport", 205, "成功");
});
