// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { listen, provideCallback } from "./answers.ts";
import { listenToParentPage } from "./parentPage.ts";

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
