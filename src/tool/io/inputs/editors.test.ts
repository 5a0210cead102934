// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage, silent } from "../../../../test/devicePage.ts";
import { callJSResult } from "../../host/answers.ts";
import AlarmIn from "./AlarmIn.vue";
import AlarmInfo from "./AlarmInfo.vue";
import AlarmIoInfo from "./AlarmIoInfo.vue";
import { AlarmInfo as functionNames } from "./functions.ts";
import MX740AlarmInfo from "./MX740AlarmInfo.vue";

/**
 * Each record has all 16 fields, the alarm outputs included. The second one's record mask, 8448,
 * is 8192 + 256, so bits 13 and 8 are set, both above the first eight channels.
 */
const [first, second, third] = [
  "IN1~1~0~0~Door~5~1~0~3~1~0~0~1~1~0~2",
  "IN2~0~1~1~Lift~8448~0~0~4~2~3~2~5~6~1~2",
  "IPC1~1~0~0~Camera~0~1~0~0~0~0~0~1~1~0~2",
] as const;
/**
 * Input 2 has function 24, which the lift's entry looks for, while no input has 23, the top
 * cover's. The tests that open an entry of their own depend on both.
 */
const commands = {
  $IOINFO: `$IOINFO,12,${first},${second},${third};`,
  $IOSIGNALTYPEV3: "$IOSIGNALTYPEV3,1*99,2*24,3*0;",
  $IOTYPE: "$IOTYPE,1*1,2*0,3*1*0;",
};
/**
 * The last part is the entry type: 1 seeks the lift's input, 2 the top cover's.
 */
const entry = (type: number) => ({ param: `AlarmIoInfo@$IOSIGNALTYPEV3@0@2@x@8@treeDemo_17@${type}` });
const byId = (id: string) => document.getElementById(id);
/**
 * Queries leave as a bare command name, so a comma marks a setting. This keeps repeated queries
 * out of the comparisons.
 */
const settings = ({ sent }: { sent: string[] }) => sent.filter((command) => command.includes(","));

test("Save rewrites one record and one function, with the channels above the eighth", async () => {
  const page = await openDevicePage(AlarmInfo, { commands, handed: { index: 1 } });
  // The splice also empties the log, so the comparison after Save sees nothing but what was sent
  // since.
  expect(page.sent.splice(0)).toEqual(["$IOSIGNALTYPEV3", "$SWITCHCHN", "$IOTYPE", "$IOINFO"]);
  expect(page.text()).toContain("IO 2");
  byId("alarmInfo-radio1")?.click();
  byId("alarmInfo-chn-checkbox9")?.click();
  byId("alarmInfo-output-checkbox1")?.click();
  page.row("Enable").click();
  await page.pick("Function", "Reverse");
  await page.pick("Screen switching channel", "Polling");
  await page.pick("Capture mode", "Double shooting");
  // Double shooting fixes the number of shots: the saved record has 2 where 5 was received.
  expect(page.row("Number of continuous shots").querySelector("input")?.disabled).toBe(true);
  // What the shell asks when the link is back.
  callJSResult(commands.$IOSIGNALTYPEV3);
  await page.tap("Save");
  await page.pass(1000);
  // Bit 9 adds 512 to the record mask, 8448 to 8960, and output bit 1 turns mask 1 into 3. The
  // picked function 5 is written although the recorder's old 24 was reported again before Save.
  expect(page.sent).toEqual([
    `$IOINFO,${first},IN2~1~1~5~Lift~8960~0~0~4~2~3~1~2~6~3~2,${third}`,
    "$IOSIGNALTYPEV3,1*99,2*5,3*0",
  ]);
});

// In both cases save() gives null. "a~b" would split the record into one field too many, and
// without a function reply the lift's position is still a guess, so Save could overwrite another
// input.
test.each([
  ["an event name with a separator", AlarmInfo, commands, "a~b"],
  ["a lift that wasn't looked for", AlarmIoInfo, { ...commands, $IOSIGNALTYPEV3: silent }, "Door"],
])("nothing is saved with %s", async (_, editor, commands, name) => {
  const page = await openDevicePage(editor, { commands, start: entry(1) });
  await page.type("Event name", name);
  await page.tap("Save");
  await page.pass(200);
  expect([settings(page), page.text().includes("Setup failed")]).toEqual([[], true]);
});

// The reply either ends before input 2 or stays out. Without an entry at its position there is
// nothing to rewrite, so the function row opens no picker and the functions command is left out.
test.each(["$IOSIGNALTYPEV3,1*99;", silent])("an input without a function entry is saved alone", async (entries) => {
  const page = await openDevicePage(AlarmInfo, {
    commands: { ...commands, $IOSIGNALTYPEV3: entries },
    handed: { index: 1 },
  });
  page.row("Function").click();
  await page.type("Event name", "Crane");
  await page.tap("Save");
  await page.pass(200);
  expect(document.querySelector(".van-picker")).toBeNull();
  expect(settings(page)).toEqual([`$IOINFO,${first},${second.replace("Lift", "Crane")},${third}`]);
});

// The records arrive while the index is still 0. The late function reply finds 24 at position 1,
// and the form has to be filled again from that record, or Save would write the first input's
// values over the lift's.
test("the lift's record follows its input, whichever reply comes first", async () => {
  const page = await openDevicePage(AlarmIoInfo, {
    start: entry(1),
    commands: { ...commands, $IOSIGNALTYPEV3: silent },
  });
  callJSResult(commands.$IOSIGNALTYPEV3);
  await page.pass(0);
  expect(page.row("IO channel").textContent).toContain("Channel 2");
  expect(page.row("Type").textContent).toBe("TypeNegative trigger");
  expect(page.text()).not.toContain("Alarm output");
  await page.tap("Save");
  await page.pass(200);
  expect(settings(page)).toEqual([`$IOINFO,${first},${second},${third}`, "$IOSIGNALTYPEV3,1*99,2*24,3*0"]);
});

test("without a top cover a free input is offered, and a picked one stays", async () => {
  // No entry has code 23, so findInput takes the first that is neither 23 nor 24: position 0 with
  // code 99, shown as channel 1.
  const page = await openDevicePage(AlarmIoInfo, { start: entry(2), commands });
  expect(page.text()).toMatch(/Top cover.*Channel 1.*Function not configured/s);
  expect(page.text()).toContain("match it to the channel 1");
  await expect(page.pick("IO channel", "Channel 3")).rejects.toThrow("doesn't offer");
  // From here on the records stay out, so the form for channel 2 can come only from those already
  // held. The functions are still answered, and that reply must not move the index back to the
  // free input.
  page.vehicle.change("$IOINFO", silent);
  await page.pick("IO channel", "Channel 2");
  await page.pass(10_000);
  await page.tap("Save");
  await page.pass(1000);
  expect(page.sent.at(-2)).toBe(`$IOINFO,${first},${second},${third}`);
  expect(page.row("Event name").querySelector("input")?.value).toBe("Lift");
});

test("the unit's editor writes what was handed over, and the code of the chosen row", async () => {
  // Fourteen fields are a record without alarm outputs, which isWhole accepts for the unit as
  // well.
  const allAlarm = [first, second].map((record) => record.split("~").slice(0, 14));
  const page = await openDevicePage(MX740AlarmInfo, {
    commands: { $MX740IOINFO: silent },
    handed: { item: allAlarm[1], allAlarm, index: 1 },
  });
  // This is the recorder's own reply to another command, and the unit's editor must not take its
  // records.
  callJSResult(commands.$IOINFO);
  // The name stands in the list more than once, so the saved code has to come from the position of
  // the chosen row; a search by name would give the first one.
  const code = functionNames.lastIndexOf("AEB");
  expect(code).not.toBe(functionNames.indexOf("AEB"));
  page.row("Function").click();
  await page.pass(500);
  document.querySelectorAll<HTMLElement>(".van-picker li")[code]?.click();
  await page.pass(500);
  await page.tap("Confirm");
  await page.tap("Save");
  await page.pass(200);
  expect(settings(page)).toEqual([
    `$MX740IOINFO,${allAlarm.map((record) => record.join("^^"))}`,
    `$MX740IOSIGNALTYPEV3,1*16,2*${code},3*8`,
  ]);
});

test.each([
  ["page", AlarmIoInfo],
  ["sheet", AlarmIn],
])("short replies leave the lift's %s as it was, and Save whole", async (_, editor) => {
  const page = await openDevicePage(editor, { start: entry(1), commands });
  page.vehicle.change("$IOSIGNALTYPEV3", "$IOSIGNALTYPEV3;");
  // The function reply has no entry for the lift, and the second record has two fields, too few
  // for isWhole. Taking either would lose what Save needs.
  page.vehicle.change("$IOINFO", `$IOINFO,,${first},IN2~0;`);
  await page.tap("Query");
  await page.pass(1500);
  expect(page.row("IO channel").textContent).toContain("Channel 2");
  // The short reply has an empty channel count, so the 12 boxes are those of the first reply.
  expect(page.row("Capture channel number").querySelectorAll("button")).toHaveLength(12);
  await page.tap("Save");
  await page.pass(200);
  // The first eight commands are the four queries of the opening and the four of Query.
  expect(page.sent.slice(8)).toEqual([`$IOINFO,${first},${second},${third}`, "$IOSIGNALTYPEV3,1*99,2*24,3*0"]);
});

test("an empty record moves no input to another's place", async () => {
  // The empty first record keeps its place, so the lift stays at position 1; the empty field at
  // the end is dropped.
  const $IOINFO = `$IOINFO,12,,${second},${third},;`;
  const page = await openDevicePage(AlarmIoInfo, { start: entry(1), commands: { ...commands, $IOINFO } });
  await page.tap("Save");
  await page.pass(200);
  expect(page.sent[4]).toBe(`$IOINFO,,${second},${third}`);
});

test.each([
  ["0", AlarmInfo],
  ["1", AlarmIoInfo],
])("a flag of 2 is saved as %s", async (flag, editor) => {
  // A string pattern replaces just the first match, which is the enable flag.
  const record = (enable: string) => first.replace("~1~", `~${enable}~`);
  const page = await openDevicePage(editor, { commands: { ...commands, $IOINFO: `$IOINFO,4,${record("2")};` } });
  await page.tap("Save");
  await page.pass(200);
  expect(page.sent[4]).toBe(`$IOINFO,${record(flag)}`);
});
