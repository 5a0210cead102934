// @vitest-environment happy-dom
// @vitest-environment-options {"url": "about:blank", "settings": {"enableIframePageLoading": true}}

import { beforeEach, expect, test, vi } from "vitest";
import { createApp, h, nextTick, ref } from "vue";
import { type Phone, setPhone, type WebView } from "../phone.ts";
import { insidePage } from "./insidePage.ts";
import WebFrame from "./WebFrame.vue";

const view = ref<WebView>();
const src = ref("");
let close: () => void;
let inside: Window & Record<string, unknown>;

beforeEach(() => {
  src.value = "about:blank";
  const app = createApp(() => h(WebFrame, { ref: view, src: src.value }));
  app.mount(document.body);
  // Each test calls this itself, since the frame's listener sits on the shared `window` and would
  // otherwise hear the messages of later tests.
  close = () => app.unmount();
  const frame = document.querySelector("iframe");
  frame?.toggleAttribute("data-started", true);
  inside = frame?.contentWindow as typeof inside;
});

/**
 * Dispatching the event by hand lets a test choose source and origin, and the listeners have run
 * by the time it returns.
 */
const post = (source: unknown, data: unknown, origin = location.origin) =>
  window.dispatchEvent(new MessageEvent("message", { source: source as Window, origin, data }));

test("arguments reach the embedded page unchanged", () => {
  // Each of these characters could break a call that was put together as script text: quotes,
  // backslashes, line ends, a closing tag and the line separator U+2028.
  const text = `"quotes", 'more', \\back\\, \r\n lines </script> \u2028`;
  inside.callJSResult = vi.fn();
  view.value?.call("callJSResult", text, 200, { list: [text] });
  expect(inside.callJSResult).toHaveBeenCalledWith(text, 200, { list: [text] });
  // The embedded page has no such function, which must not disturb the caller.
  expect(() => view.value?.call("clearPageLoading")).not.toThrow();
  close();
});

test("only the embedded page is heard, and only while it is there", () => {
  const heard = vi.fn();
  view.value?.onMessage(heard);
  post(inside, { posted: { code: 10000 } });
  post(window, { posted: { code: 1 } });
  post(inside, { posted: { code: 2 } }, "http://elsewhere");
  // Only the first message counts: the second has the wrong source, the third the wrong origin.
  // The outer brackets are the list of calls and a call's arguments, so the handler got `[{ code:
  // 10000 }]`, the posted object in an array.
  expect(heard.mock.calls).toEqual([[[{ code: 10000 }]]]);
  const removed = vi.spyOn(window, "removeEventListener");
  close();
  // Silence after closing wouldn't prove by itself that the listener is gone.
  expect(removed).toHaveBeenCalledWith("message", expect.any(Function));
  post(inside, { posted: { code: 3 } });
  expect(heard).toHaveBeenCalledOnce();
});

test("a page whose files are gone says so and is loaded anew, but one that is in use stays", async () => {
  const toast = vi.fn();
  setPhone({ dialogs: { toast } } as unknown as Phone);
  // Content within `#app` means the page is in use: a failure then brings only a toast. With
  // `#app` empty, the same message takes the iframe away and leaves a button that loads it anew.
  inside.document.body.innerHTML = '<div id="app"><p></p></div>';
  post(inside, { failed: true });
  expect(toast).toHaveBeenCalledOnce();
  inside.document.body.innerHTML = '<div id="app"></div>';
  post(inside, { failed: true });
  await nextTick();
  expect(document.querySelector("iframe")).toBeNull();
  document.querySelector("button")?.click();
  await nextTick();
  // This one lacks even the file that would tell.
  document.querySelector("iframe")?.dispatchEvent(new Event("load"));
  await nextTick();
  expect(document.body.textContent).toContain("The page could not be loaded");
  close();
});

test("without an address it shows nothing, and misses nothing", async () => {
  src.value = "";
  await nextTick();
  // In the test before, a load event without a working page brought up the error text; with no
  // address it must not.
  document.querySelector("iframe")?.dispatchEvent(new Event("load"));
  await nextTick();
  expect(document.body.textContent).toBe("");
  close();
});

test("an embedded page posts to its shell, a page on its own to nobody", () => {
  const parent = { postMessage: vi.fn() };
  const toItself = vi.spyOn(window, "postMessage");
  // Here `window.parent` is the window itself, so a message to the parent would come back to the
  // sender.
  insidePage.postMessage({ data: { code: 1 } });
  expect(toItself).not.toHaveBeenCalled();
  vi.spyOn(window, "parent", "get").mockReturnValue(parent as unknown as Window);
  insidePage.postMessage({ target: "web_view", data: { code: 10001, send: `$A,"\\` } });
  // `target` is dropped and `data` travels as `posted`, the shape that the frame's listener takes
  // in the tests above.
  expect(parent.postMessage).toHaveBeenCalledWith({ posted: { code: 10001, send: `$A,"\\` } }, location.origin);
  close();
});
