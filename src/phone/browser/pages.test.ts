// @vitest-environment happy-dom

import { beforeAll, expect, test, vi } from "vitest";
import { createApp, defineComponent, h, nextTick } from "vue";
import { type Phone, phone, setPhone } from "../phone.ts";
import { dialogs, notices } from "./dialogs.ts";
import PageStack from "./PageStack.vue";
import { createPages } from "./pages.ts";

/**
 * The tests share this log, one mounted application and one browser history, so each starts by
 * relaunching at a known page.
 */
let events: string[] = [];
/**
 * While true, the pages claim the back key for themselves.
 */
let holdsBack = false;

/**
 * Makes a loader such as the page table wants. The component it gives writes each event to the log
 * under the page's name.
 */
const page = (name: string) => async () => {
  const component = defineComponent(() => {
    const tell = (event: string) => () => {
      events.push(`${name} ${event}`);
    };
    phone.pages.onPage({
      // Called at once, as the text to log depends on the query.
      load: (query) => tell(`load ${JSON.stringify(query)}`)(),
      show: tell("show"),
      hide: tell("hide"),
      unload: tell("unload"),
      backPress: () => holdsBack,
      h5Qrcode: ({ code }) => tell(`got ${code}`)(),
    });
    return () => h("p", name);
  });
  return { default: component };
};
const tab = (text: string) => ({ text, iconPath: "", selectedIconPath: "" });
/**
 * The table reaches this through a function of its own, so a later assignment takes effect at the
 * next load.
 */
let network: ReturnType<typeof page> = () => Promise.reject(new Error("offline"));

/**
 * Covered pages stay in the document with display none; the selector skips them and waits until
 * the visible page has drawn its content.
 */
const settled = () =>
  vi.waitFor(() => expect(document.querySelector(".page:not([style*=none]) .content > *")).toBeTruthy());
/**
 * Title and content run together: "Home, " and "home" give "Home, home".
 */
const shown = () => document.querySelector(".page:not([style*=none])")?.textContent;

/** What a move tells the pages. */
async function eventsOf(move: () => void) {
  // Starts a fresh log, then waits: a page's load and show come only once its component has been
  // loaded and mounted.
  events = [];
  move();
  await nextTick();
  await settled();
  return events;
}
const pressBack = () => eventsOf(() => history.back());
const setVisible = (visible: boolean) =>
  eventsOf(() => {
    vi.spyOn(document, "hidden", "get").mockReturnValue(!visible);
    document.dispatchEvent(new Event("visibilitychange"));
  });

beforeAll(() => {
  vi.useFakeTimers({ toFake: ["setTimeout"] }); // the tab bar's timers would outlive the window
  // With two slashes, as such links come when they are put together from an address that ends with one.
  history.replaceState(null, "", `${location.origin}//?to=0&username=a%20b#/login?key=1`);
  setPhone({
    pages: createPages({
      login: { component: page("login"), customTitle: true },
      home: { component: page("home"), title: "Home, ", tab: tab("one") },
      me: { component: page("me"), title: () => "Me, ", tab: tab("two") },
      detail: { component: page("detail") },
      broken: { component: () => network() },
    }),
    dialogs,
  } as unknown as Phone);
  const root = defineComponent(() => {
    const tell = (event: string) => () => events.push(`app ${event}`);
    // Has to run in the set-up of the root component, as onApp registers a mount hook.
    phone.pages.onApp({ launch: ({ query }) => tell(JSON.stringify(query))(), show: tell("show"), hide: tell("hide") });
    return () => h(PageStack);
  });
  document.body.innerHTML = "<div id=app></div>";
  createApp(root).mount("#app");
  // Browsers' back buttons skip an entry that is made before the first touch.
  expect(history.state).toBe("lower");
  // Stands for the user's first touch, after which the entry for the back button can be made.
  document.body.click();
});

test("the application starts with its query, then the first page opens", async () => {
  await settled();
  // The application's events come first because the page's component is still loading when the
  // root mounts. The query is decoded: "a%20b" arrives as "a b".
  expect(events).toEqual(['app {"to":"0","username":"a b"}', "app show", 'login load {"key":"1"}', "login show"]);
  expect(location.href).toBe(`${location.origin}/`);
});

test("a page under another one stays alive, a closed one doesn't", async () => {
  await eventsOf(() => phone.pages.reLaunch("/home"));
  // The home page lies underneath and is only hidden. The "#" in the query belongs to the value
  // and doesn't cut it off.
  expect(await eventsOf(() => phone.pages.navigateTo("/detail?path=a@$b#c"))).toEqual([
    "home hide",
    'detail load {"path":"a@$b#c"}',
    "detail show",
  ]);
  expect(shown()).toBe("detail");
  // The scan goes to the page below the one on show.
  expect(await eventsOf(() => phone.pages.h5Qrcode({ code: "7" }))).toEqual(["home got 7"]);
  expect(await eventsOf(() => phone.pages.redirectTo("/login"))).toEqual([
    "detail unload",
    "login load {}",
    "login show",
  ]);
  // Five steps back from a stack of two stop at the first page.
  expect(await eventsOf(() => phone.pages.navigateBack(5))).toEqual(["login unload", "home show"]);
  expect(shown()).toBe("Home, home");
});

test("an address whose end is changed opens its page over the others, and the back button closes it", async () => {
  await eventsOf(() => phone.pages.reLaunch("/home"));
  const change = () => {
    // Does what an edit of the address does: a new history entry, then the event by which the
    // browser announces it.
    history.pushState(null, "", "#detail?uid=7");
    dispatchEvent(new PopStateEvent("popstate"));
  };
  expect(await eventsOf(change)).toEqual(["home hide", 'detail load {"uid":"7"}', "detail show"]);
  expect(await pressBack()).toEqual(["detail unload", "home show"]);
});

test("tab pages live on while another tab is shown, until the application is relaunched", async () => {
  await eventsOf(() => phone.pages.reLaunch("/home"));
  // A page without a tab would be unloaded here.
  expect(await eventsOf(() => phone.pages.switchTab("/me"))).toEqual(["home hide", "me load {}", "me show"]);
  await eventsOf(() => phone.pages.navigateTo("/detail"));
  // navigateTo with a tab's address switches to the tab: the page above it closes, and the living
  // home page returns without a new load.
  expect(await eventsOf(() => phone.pages.navigateTo("/home"))).toEqual(["detail unload", "home show"]);
  // Redirecting closes the old home page even though it is a tab, and makes a new one.
  expect(await eventsOf(() => phone.pages.redirectTo("/home"))).toEqual(["home unload", "home load {}", "home show"]);
  // The me page comes first because unloading follows the order of creation, and the home page has
  // just been made anew. The page on show is unloaded without being hidden first.
  expect(await eventsOf(() => phone.pages.reLaunch("/login"))).toEqual([
    "me unload",
    "home unload",
    "login load {}",
    "login show",
  ]);
});

test("the tab bar changes its texts and opens tabs", async () => {
  await eventsOf(() => phone.pages.reLaunch("/home"));
  // The entry keeps its icons and its path; only the text given here changes.
  await eventsOf(() => phone.pages.setTabItem({ index: 1, text: "Account" }));
  const tabs = [...document.querySelectorAll<HTMLElement>(".van-tabbar-item")];
  expect(tabs.map((item) => item.textContent?.trim())).toEqual(["one", "Account"]);
  expect(await eventsOf(() => tabs[1]?.click())).toContain("me show");
  await eventsOf(() => phone.pages.setTitle("Profile, "));
  expect(shown()).toBe("Profile, me");
});

test("the browser's back button closes what lies on top", async () => {
  await eventsOf(() => phone.pages.reLaunch("/home"));
  await eventsOf(() => phone.pages.navigateTo("/detail"));
  holdsBack = true;
  // The detail page claims the press, so it neither closes nor hides.
  expect(await pressBack()).toEqual([]);
  holdsBack = false;

  const answer = dialogs.modal({ content: "Leave?" });
  // The question on top takes this press and counts as cancelled; the page under it hears nothing.
  expect(await pressBack()).toEqual([]);
  expect(await answer).toBe(false);

  expect(await pressBack()).toEqual(["detail unload", "home show"]);
  expect(notices.toast.shown).toBe(false);
  // On the last page the first press only shows the notice to press again.
  await pressBack();
  expect(notices.toast.shown).toBe(true);
  // Two things take back the readiness to leave: a touch, or 2000 ms gone by. Each time one more
  // press makes it ready again for the next round.
  for (const end of [() => window.dispatchEvent(new Event("pointerdown")), () => vi.advanceTimersByTime(2000)]) {
    expect(history.state).toBe("lower"); // the next press leaves the application
    end();
    expect(history.state).toBe("upper");
    await pressBack();
  }
  window.dispatchEvent(new Event("beforeunload"));
  vi.advanceTimersByTime(2000);
  expect(history.state).toBe("lower"); // the page below is on its way
});

test("the page on show goes to the background and comes back with the application", async () => {
  await eventsOf(() => phone.pages.reLaunch("/home"));
  // The page goes before the application and comes back after it.
  expect(await setVisible(false)).toEqual(["home hide", "app hide"]);
  expect(await setVisible(true)).toEqual(["app show", "home show"]);
});

test("an address without a page and a page that doesn't load say so", async () => {
  // A page that can't be loaded is also logged as an error, which would clutter the output.
  vi.spyOn(console, "error").mockReturnValue();
  await eventsOf(() => phone.pages.navigateTo("/pages/none"));
  expect(shown()).toContain("no page at this address");
  await eventsOf(() => phone.pages.navigateTo("/broken"));
  expect(shown()).toContain("could not be loaded");
  // The loader works from now on, so the button in the error notice can bring up the page.
  network = page("mended");
  await eventsOf(() => document.querySelector<HTMLElement>(".van-empty button")?.click());
  expect(shown()).toBe("mended");
});
