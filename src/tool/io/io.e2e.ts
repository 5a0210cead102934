import type { Frame } from "playwright-core";
import { expect, test } from "vitest";
import { bothWays, openEntry, openPage, startProduct } from "../../../test/browser.ts";

/** Gives a function that tells all replies which the tool has got since. */
async function noteReplies(tool: Frame) {
  const replies = await tool.evaluateHandle(() => {
    const texts: string[] = [];
    const take = Reflect.get(globalThis, "callJSResult");
    Reflect.set(globalThis, "callJSResult", (text: string) => {
      texts.push(text);
      take(text);
    });
    return texts;
  });
  return () => replies.evaluate((texts) => texts.join(""));
}

test.each(bothWays)("a renamed input shows up under its new name when it switches, %s", async (_, logIn) => {
  const page = await openPage((await startProduct()).url);
  await logIn(page);
  const tool = await openEntry(page, "Inputs");
  const replies = await noteReplies(tool);
  await tool.click("#src-views-Alarm-btn-alarmItem-0");
  // The list's last reply may still reach the editor. The editor's own, which would undo typing, follows "$IOTYPE".
  await expect.poll(replies).toMatch(/\$IOTYPE.*\$IOINFO/);
  await tool.locator("#alarmInfo-chn-checkbox0").waitFor();
  await tool.fill("#src-views-AlarmInfo-field-eventName", "Hand brake");
  await tool.getByRole("button", { name: "Save" }).click();
  await tool.getByText("Setup succeeded").waitFor();

  await tool.click("#tab-return .van-nav-bar__left");
  await tool.locator("#src-views-Alarm-component-alarmFixed").getByText("Hand brake").waitFor();
});
