// @vitest-environment happy-dom
import { createPinia, setActivePinia } from "pinia";
import { expect, onTestFinished, test, vi } from "vitest";
import { h, withDirectives } from "vue";
import type { Router } from "vue-router";
import { mounted } from "../../../test/mounted.ts";
import { insidePage } from "../../ui/phone.ts";
import { useOnlineAppStore } from "../host/appStore.ts";
import { currentCatalogue, setLanguage } from "../texts/catalogue.ts";
import { formatDate, formatDuration, splitDateTime } from "./dates.ts";
import { installClickHaptic } from "./haptics.ts";
import { MediaUtils } from "./mediaUtils.ts";
import { touch } from "./touch.ts";
import { useLayout } from "./useLayout.ts";

test("times and durations", async () => {
  // The units of a duration come from the current catalogue, so the expected texts need English.
  await setLanguage("en");
  // Months count from 0, so 4 is May, in quarter floor(4 / 3) + 1 = 2.
  const date = new Date(2024, 4, 6, 7, 8, 9, 123);
  const dates = ["yyyy-MM-dd hh:mm:ss", "yy M/d q", "SS"].map((pattern) => formatDate(pattern, date));
  // Only the first S is replaced, by all the milliseconds, so "SS" keeps its second letter.
  expect(dates).toEqual(["2024-05-06 07:08:09", "24 5/6 2", "123S"]);
  const durations = [90_061, 60, 59.5, 0, -1, "60", Number.NaN].map((seconds) => formatDuration(seconds));
  // 90,061 is 86,400 + 3,600 + 60 + 1. Parts that are 0 drop out, fractions of a second stay, and
  // a text or NaN gives dashes.
  expect(durations).toEqual(["1d 1h 1min 1s ", "1min ", "59.5s ", "0s", "--", "--", "--"]);
  const parts = ["2024-05-06 07:08:09", "2024-05-06", "2024-05 07"].map((text) => splitDateTime(text).join());
  // Without a space all six are zeros; with one, each missing part is NaN.
  expect(parts).toEqual(["2024,5,6,7,8,9", "0,0,0,0,0,0", "2024,5,NaN,7,NaN,NaN"]);
});

test("sizes, lengths and kinds of media", async () => {
  const sizes = [0, 1023, 1536, 1024 ** 3].map((fileSize) => MediaUtils.bytesToFileSize({ fileSize }));
  expect(sizes).toEqual(["-", "1023.00B", "1.50KB", "1.00GB"]);
  const ends = ["2024-05-06 01:02:03", "2024-05-07 01:00:00", "2024-05-05 23:00:00", "no date", ""];
  const lengths = ends.map((endTime) => MediaUtils.dateTimeFormat({ startTime: "2024-05-06 00:00:00", endTime }));
  // The second end is 25 hours on, and its whole day is dropped. An end before the start counts as
  // 0, as does an unreadable date, but a text of up to five characters gives an empty result.
  expect(lengths).toEqual(["01:02:03", "01:00:00", "00:00:00", "00:00:00", ""]);
  const kinds = [undefined, "1", 2, 3, 5].map((avType) => MediaUtils.setAvType({ avType }, [..."abcdef"]));
  // Types 1 and 2 swap places among the labels, a missing type reads as 0, and 3 has no label.
  expect(kinds).toEqual(["a", "c", "b", "", "f"]);
  const blob = MediaUtils.base64ToBlob("data:image/png;base64,aGk=");
  expect([blob.type, await blob.text()]).toEqual(["image/png", "hi"]);
});

test("streams and ports of media, and the addresses that may be saved", () => {
  const streams = [0, "1", 2, 3].map((streamType) => MediaUtils.setStreamType({ streamType }, ["main", "sub"]));
  expect(streams).toEqual([undefined, "main", "sub", undefined]);
  const ports = [6, 5, 3].map((serverType) => MediaUtils.handlePort({ serverType, serverPort: 80 } as never, "10211"));
  // The login port lends just its first digit: "1" before 337 or 341. Type 3 keeps its own port.
  expect(ports).toEqual([1337, 1341, 80]);
  const click = vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(() => {});
  // URL parsing trims the leading space and lowercases the scheme, so the first address is still
  // recognised as a script and gets no click.
  for (const address of [" JavaScript:alert(1)", "http://127.0.0.1/a.jpg"]) MediaUtils.saveImg(address);
  // The link itself is recorded, and it is looked at after its removal from the page.
  expect(click.mock.contexts).toMatchObject([{ href: "http://127.0.0.1/a.jpg", isConnected: false }]);
});

test.each("zh tw en ru es vi th pt pt-PT ar lv".split(" "))("in %s every alarm bit has its place", async (language) => {
  await setLanguage(language);
  const names = currentCatalogue().carTree.alarmStr.split(",");
  // A name's position is its bit, so one comma too few or too many in a translation would shift
  // all later names.
  expect([names.length, names.flatMap((name, bit) => (name ? [] : bit))]).toEqual([34, [15, 16, 17]]);
});

test("taps on controls vibrate, at most every 60 ms and not where they are excluded", () => {
  // Fake timers also replace Date, by which the throttle measures.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const vibrate = vi.fn();
  Object.assign(navigator, { vibrate });
  // Must be set before the installation, which copies these settings and adds `enabled`. The
  // broken selector "((" must not keep ".quiet" from being tried, -1 falls back to 60 ms, and the
  // text "35" is read as a number.
  Object.assign(globalThis, { clickHaptic: { exclude: ["((", ".quiet"], throttle: -1, duration: "35" } });
  history.replaceState(null, "", "?haptic=1");
  installClickHaptic();
  const onClick = () => {};
  const controls = [h("b", { onClick }), h("i"), h("u", { onClick, class: "quiet" })];
  const page = mounted(() => [...controls, h("s", { onClick, "data-no-haptic": "" })]);
  for (const tag of ["i", "u", "s"]) page.find(tag).click();
  expect(vibrate).not.toHaveBeenCalled();
  for (const _ of Array(3)) {
    page.find("b").click();
    vi.advanceTimersByTime(30);
  }
  // The taps come at 0, 30 and 60 ms. The second falls within the throttle; the third is exactly
  // 60 ms after the first, which is enough.
  expect(vibrate.mock.calls).toEqual([[35], [35]]);
});

test("only swipes to the sides count", () => {
  const heard: string[] = [];
  const sides = { left: () => heard.push("left"), right: () => heard.push("right") };
  const area = mounted({ render: () => withDirectives(h("p"), [[touch, sides]]) }).find("p");
  // biome-ignore format: one row
  for (const [clientX, clientY] of [[-80, 10], [5, 0], [60, 200], [80, 0]]) {
    // It starts at 0,0, so the coordinates of the release are the distances moved.
    area.dispatchEvent(new PointerEvent("pointerdown"));
    area.dispatchEvent(new PointerEvent("pointerup", { clientX, clientY }));
  }
  // 5 px is too short, and 60 across is less than 200 down.
  expect(heard).toEqual(["left", "right"]);
});

test("a list gets the height that the search area leaves", () => {
  let resized = (_areas: object[]) => {};
  // A plain function, since an arrow function can't be called with `new`; the object it returns
  // becomes the observer.
  vi.stubGlobal("ResizeObserver", function observer(callback: typeof resized) {
    resized = callback;
    return { observe() {}, disconnect() {} };
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  let layout = {} as ReturnType<typeof useLayout>;
  mounted({
    setup() {
      layout = useLayout();
      return () => h("div", { ref: layout.searchRef });
    },
  });
  // Stands in for the page element, whose height the test needs to fix.
  layout.homeRef.value = { clientHeight: 700 } as HTMLElement;
  resized([{ contentRect: { height: 100 } }]);
  // 700 - 100 leaves 600 beside the search area; the list gets 20 less, and the page height is
  // noted less 50.
  expect([layout.tableHeight.value, layout.heightData]).toMatchObject([
    "580px",
    { homeHeight: 650, searchHeight: 600 },
  ]);
});

test("the store's own history leads back, and out from its second entry", () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // A new store, so that the history holds only the three paths below.
  setActivePinia(createPinia());
  const toShell = vi.spyOn(insidePage, "postMessage");
  const router = { push: vi.fn() } as unknown as Router;
  const app = useOnlineAppStore();
  for (const path of ["/a", "/b", "/c"]) app.pushRouter(router, path);
  app.goBack(router);
  app.goBack(router);
  vi.advanceTimersByTime(300);
  // The first step back leads from /c to /b. The second starts at the second entry, so it tells
  // the shell instead of opening /a.
  expect(router.push).toHaveBeenLastCalledWith("/b");
  expect(toShell.mock.calls).toEqual([[{ data: { code: 70013, body: {} } }]]);
});
