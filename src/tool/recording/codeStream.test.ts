// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage, silent } from "../../../test/devicePage.ts";
import CodeStream from "./CodeStream.vue";
import CodeStreamDetails from "./CodeStreamDetails.vue";

const limits = "5*6@@15*25@@0@@512*1024*2048*4096@@1*3@@0*2";
const records = ["1#a#1#6#25#0#2048#2#2", "2#IPC#1#6#25#0#2048#2#2", "3#b#2#5#15#1#1024#1#0", "5#c#0#5#15#0#4096#3#0"];
const $MAINRECORDV3 = {
  record: `$MAINRECORDV3,${records.map((record) => `${record}:${limits}`)};`,
  set: () => true,
};
const main = { param: "CodeStream@$MAINRECORDV3@0@2@x@8@treeDemo_17@1" };
const sizes = (text: string) => text.match(/[\d.]* GB\/h/g)?.map((size) => size.replace(" GB/h", ""));

test.each([0, 4500])(
  "answers after %i ms: the list asks for an estimate every 200 ms and adds them up",
  async (delay) => {
    const commands = { $MAINRECORDV3 };
    const page = await openDevicePage(CodeStream, { start: main, commands, delay, firstWait: 1000 + delay });
    expect(page.sent).toEqual(["$MAINRECORDV3", "$RECORDNOTE,0,2048,2", "$RECORDNOTE,1,1024,0"]);
    await page.pass(5000);
    expect(sizes(page.text())).toEqual(["2.990", "0.88", "0.35", "1.76"]);
    expect(page.text()).toMatch(/Resolution: +720PFPS: +15Audio: +DisableCoding standard: +H264Image quality: +Poor/);
  },
);

test.each([
  ["first", "2048", ["", "", "", ""]],
  ["last", "4096", ["", "1.5", "1.5", ""]],
])("when the %s estimate stays out, none stands on a wrong card", async (_, silentBitrate, shown) => {
  const $RECORDNOTE = { query: ([, bitrate]: string[]) => (bitrate === silentBitrate ? null : "$RECORDNOTE,1.5;") };
  const page = await openDevicePage(CodeStream, { start: main, commands: { $MAINRECORDV3, $RECORDNOTE } });
  for (const ms of [1000, 11_000]) {
    await page.pass(ms);
    expect(sizes(page.text())).toEqual(shown);
  }
});

test("estimates that the recorder leaves out are asked for again, and each stands on its own card", async () => {
  let asked = 0;
  const estimate = ([, bitrate]: string[]) => ([1, 5].includes(++asked) ? null : `$RECORDNOTE,${bitrate};`);
  const page = await openDevicePage(CodeStream, {
    start: main,
    commands: { $MAINRECORDV3, $RECORDNOTE: { query: estimate } },
  });
  await page.pass(30_000);
  expect(sizes(page.text())).toEqual(["7168.000", "2048", "1024", "4096"]);
});

test("a short record of the sub stream is shown, but can't be set", async () => {
  const commands = { $SUBRECORDV3: "$SUBRECORDV3,1#0#1;" };
  const page = await openDevicePage(CodeStream, { start: { param: "CodeStream@$MAINRECORDV3@2" }, commands });
  document.querySelector<HTMLElement>(".link")?.click();
  await page.pass(0);
  expect(page.sent).toEqual(["$SUBRECORDV3"]);
  expect(page.text()).toContain("Cannot be set");
  expect(page.text()).not.toMatch(/undefined|NaN/);
});

const edit = (channel: string, delay = 0) =>
  openDevicePage(CodeStreamDetails, {
    delay,
    handed: { channel, type: "1" },
    commands: { $MAINRECORDV3, $MAINBITRATE: "$MAINBITRATE,3,256*768*1536*3072,3;" },
  });

test("the editor finds its channel by number, follows the recorder's bitrates, and saves that channel alone", async () => {
  const page = await edit("3");
  page.sent.length = 0;
  await page.pick("Resolution", "1080P");
  expect(page.sent.splice(0)).toEqual(["$MAINBITRATE,3,6,15", "$RECORDNOTE,1,1024,0", "$RECORDNOTE,1,1536,0"]);
  expect(sizes(page.text())).toEqual(["0.53"]);

  await expect(page.pick("Bit rate", "256")).rejects.toThrow();
  await page.pick("Image quality", "Good");
  await page.tap("Save");
  expect(page.sent.at(-1)).toBe("$MAINRECORDV3,3~b~1~6~15~1~3072~3~0");

  await page.pick("Bit rate type", "Fixed code rate");
  await page.pick("Bit rate", "768");
  await page.tap("Save");
  expect(page.sent.at(-1)).toBe("$MAINRECORDV3,3~b~1~6~15~0~768~1~0");
});

test("on a slow line the form waits for the bitrates of another resolution", async () => {
  const page = await edit("3", 6000);
  await page.pass(6000);
  await page.pick("Resolution", "1080P");
  await page.pass(4000);
  await page.tap("Save");
  expect(page.text()).toContain("please wait");
  await page.pass(2000);
  expect(page.row("Bit rate").textContent).toContain("1536");
  await page.tap("Save");
  expect(page.sent.at(-1)).toBe("$MAINRECORDV3,3~b~1~6~15~1~1536~2~0");
});

test("with answers that take six seconds, the bitrate is that of the last resolution, not of the one before", async () => {
  const page = await openDevicePage(CodeStreamDetails, {
    delay: 6000,
    firstWait: 7000,
    handed: { channel: "1", type: "1" },
  });
  for (const [resolution, bitrate] of [
    ["720P", "2048"],
    ["1080P", "3072"],
  ] as const) {
    await page.pick("Resolution", resolution);
    await page.pass(6000);
    expect(page.row("Bit rate").textContent).toContain(bitrate);
  }
});

test("a bitrate that two qualities share keeps its quality, and a frame rate asks for new bitrates", async () => {
  const record = "$MAINRECORDV3,1#a#1#6#25#0#512#1#2:6@@15*25@@0@@512*512*1024@@0*1*2@@2;";
  const commands = { $MAINRECORDV3: { ...$MAINRECORDV3, record }, $MAINBITRATE: silent };
  const page = await openDevicePage(CodeStreamDetails, { handed: { channel: "1", type: "1" }, commands });
  page.row("Bit rate").click();
  await page.pass(500);
  await page.tap("Confirm");
  await page.pass(500);
  await page.pick("FPS", "15");
  await page.pass(10_000); // the form waits for the bitrates, which this recorder doesn't tell
  await page.tap("Save");
  expect(page.sent.slice(-4)).toEqual([
    "$MAINBITRATE,1,6,15",
    "$RECORDNOTE,0,512,2",
    "$MAINBITRATE,1,6,15",
    "$MAINRECORDV3,1~a~1~6~15~0~512~1~2",
  ]);
});

test("copies keep their target's number, and the channel itself is refused", async () => {
  const page = await edit("1");
  async function copy(target: string) {
    await page.tap("Copy to");
    await page.pass(500);
    [...document.querySelectorAll("li")].find(({ textContent }) => textContent === target)?.click();
    await page.pass(500);
    await page.tap("Confirm");
    return page.sent.at(-1);
  }
  expect(await copy("Passage 1")).toBe("$RECORDNOTE,0,2048,2");
  expect(page.text()).toContain("Cannot copy to current channel");
  const form = "~a~1~6~25~0~2048~2~2";
  expect(await copy("Passage 5")).toBe(`$MAINRECORDV3,1${form},3~b~2~5~15~1~1024~1~0,5${form}`);
  expect(await copy("All")).toBe(`$MAINRECORDV3,1${form},3${form},5${form}`);
});

test("a channel that the recorder doesn't list isn't saved", async () => {
  const page = await edit("2");
  await page.tap("Save");
  expect([page.sent, page.text()]).toEqual([["$MAINRECORDV3"], expect.stringContaining("Setup failed")]);
});
