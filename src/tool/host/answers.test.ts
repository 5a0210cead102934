// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { seededRandom } from "../../../test/random.ts";
import type { ToolMessage } from "../../protocol/host.ts";
import { insidePage } from "../../ui/phone.ts";
import { callJSResult, listen, provideCallback, read } from "./answers.ts";
import { listenToParentPage } from "./parentPage.ts";
import { ledger } from "./saves.ts";

afterEach(() => {
  vi.unstubAllGlobals();
});

test("a page that is left takes only its own callback along", () => {
  const [first, second] = [vi.fn(), vi.fn()];
  const leaveFirst = provideCallback("callJSResult_IMG", first);
  const leaveSecond = provideCallback("callJSResult_IMG", second);
  leaveFirst();
  Reflect.get(globalThis, "callJSResult_IMG")(200, "picture", "1");
  expect(second).toHaveBeenCalledWith(200, "picture", "1");
  leaveSecond();
  expect("callJSResult_IMG" in globalThis).toBe(false);
});

test("answers by message come from the embedding page alone", () => {
  const heard: unknown[] = [];
  const leave = listen({
    reply: (text) => heard.push(text),
    result: (ok) => heard.push(ok),
  });
  const say = (source: unknown, code: unknown, text = "$BUS,1;") => {
    const event = new MessageEvent("message", { data: { message: { code, text } } });
    Object.defineProperty(event, "source", { value: source });
    window.dispatchEvent(event);
  };

  listenToParentPage(); // not embedded: nobody may answer
  say(window, 20058);
  expect(heard).toEqual([]);

  const parent = {};
  vi.stubGlobal("parent", parent);
  listenToParentPage();
  say(window, 20058);
  say(parent, "20058");
  say(parent, 20009, "Success");
  say(parent, 20010);
  window.dispatchEvent(new MessageEvent("message", { data: null }));
  expect(heard).toEqual(["$BUS,1;", true]);
  leave();

  const own = vi.fn();
  vi.stubGlobal("callJSResult", own);
  say(parent, 20058);
  expect(own).toHaveBeenCalledWith("$BUS,1;");
});

test.each([
  ["take six seconds", 6000, 6000, 0],
  ["take up to seven", 0, 7000, 0],
  ["come at once, but for every fifth", 0, 0, 5],
  ["take up to seven, and every fifth stays out", 0, 7000, 5],
])("when answers %s, each page gets its own ones alone", async (_, shortest, longest, every) => {
  vi.useFakeTimers();
  const random = seededRandom(1);
  let [asked, latest] = [0, 0];
  vi.spyOn(insidePage, "postMessage").mockImplementation(({ data }) => {
    const { send } = data as Extract<ToolMessage, { code: 10001 }>;
    if (++asked % every === 0) return;
    latest = Math.max(latest + 1, performance.now() + shortest + random() * (longest - shortest));
    setTimeout(callJSResult, latest - performance.now(), send.replace(",", ",of "));
  });
  for (let visit = 0; visit < 2000; visit++) {
    const own = `$SENSOR,${Math.floor(random() * 3)}`;
    const heard = new Set<string>();
    const page = { reply: (text: string) => heard.add(text), result() {} };
    const leave = listen(page);
    for (const question of [own, "$WEB3VERSION"]) read(page, question);
    const stay = random() * 16_000;
    await vi.advanceTimersByTimeAsync(stay);
    leave();
    heard.delete("$WEB3VERSION");
    expect([[], [own.replace(",", ",of ")]]).toContainEqual([...heard]);
    if (!every && stay > 13_000) expect(heard.size).toBe(1);
  }
  ledger.end();
});
