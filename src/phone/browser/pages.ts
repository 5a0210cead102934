/*
 * Keeps the application's pages: which are alive, which are stacked and which one is on show. Each
 * move builds a new stack and hands it to arrange, which works out what stays and what leaves and
 * tells the pages. Components load in the background, so a page can be on the stack before its
 * handlers exist; onPage then makes up for the missed load and show when it mounts. The back key
 * and changes of the address end in the same moves.
 */
import { type Component, type InjectionKey, inject, onBeforeMount, onScopeDispose, shallowReactive } from "vue";
import type { PageHandlers, Pages, Query } from "../phone.ts";
import { parseAddress } from "./address.ts";
import { watchBackButton } from "./backButton.ts";
import { dialogs } from "./dialogs.ts";
import { layers } from "./layers.ts";
import { text } from "./texts.ts";

type Orientation = Parameters<Pages["lockOrientation"]>[0];
type Text = string | (() => string);

export interface PageDefinition {
  component(): Promise<{ default: Component }>;
  title?: Text;
  /** The page draws its own title bar. */
  customTitle?: boolean;
  /** The page's entry in the tab bar; the entries follow the order of the table. */
  tab?: { text: Text; iconPath: string; selectedIconPath: string };
  orientation?: Orientation;
}

/** From address ("pages/home/index") to page. The first page opens at the start. */
export type PageTable = Record<string, PageDefinition>;

/**
 * One opening of an address. The same path can be open several times, each with its own id, query
 * and handlers.
 */
export interface OpenPage {
  id: number;
  path: string;
  query: Query;
  /** Absent for an address that names no page. */
  definition?: PageDefinition;
  /**
   * Missing until the loader is done, and after it has failed.
   */
  component?: Component;
  failed?: boolean;
  title?: Text;
  handlers: Set<PageHandlers>;
}

/**
 * Through this key the components inside a page find the opening they belong to.
 */
export const pageKey: InjectionKey<OpenPage> = Symbol("page");

export type BrowserPages = ReturnType<typeof createPages>;

/**
 * Opens the first page and listens on the window right away, so it is meant to be called once per
 * document.
 */
export function createPages(table: PageTable) {
  const view = shallowReactive({
    /** Every living page in the order of creation, as a frame that moves in the document would load anew. */
    alive: [] as OpenPage[],
    /** The open pages; the last one is on show. */
    stack: [] as OpenPage[],
    tabs: Object.entries(table).flatMap(([path, { tab }]) => (tab ? [{ path, ...tab }] : [])),
    tabStyle: { color: "", selectedColor: "" },
  });
  let count = 0;

  const top = () => view.stack.at(-1);
  const isTab = (path: string) => table[path]?.tab !== undefined;
  // Finds only tabs; for other pages it gives undefined, so they are opened anew each time.
  const livingTab = (path: string) => view.alive.find((page) => page.path === path && isTab(path));

  function emit(page: OpenPage | undefined, event: "show" | "hide" | "unload") {
    // A page that hasn't mounted yet has no handlers, and the event passes without effect.
    for (const handlers of page?.handlers ?? []) handlers[event]?.();
  }

  // Catches the loader's failure itself, so callers needn't await it. It can be called again for a
  // page that failed. An address without a definition ends with neither component nor failure.
  async function load(page: OpenPage) {
    page.failed = false;
    try {
      page.component = (await page.definition?.component())?.default;
    } catch (error) {
      console.error(error);
      page.failed = true;
    }
  }

  function open(address: string): OpenPage {
    const { path, query } = parseAddress(address);
    const definition = table[path];
    const page = shallowReactive<OpenPage>({
      id: count++,
      path,
      query,
      definition,
      title: definition?.title,
      handlers: new Set(),
    });
    // Not awaited: the page goes on the stack at once, and its component shows up later through
    // the reactive object.
    load(page);
    return page;
  }

  /** Tab pages outlive the stack unless they are closed by name. */
  function arrange(stack: OpenPage[], closed: (OpenPage | undefined)[] = []) {
    // Must be read before the view changes below.
    const before = top();
    const after = stack.at(-1);
    // New pages go to the end, so those already alive keep their order.
    const all = [...view.alive, ...stack.filter((page) => !view.alive.includes(page))];
    // With home and detail stacked, switching to the tab me leaves home and me alive and closes
    // detail.
    const staying = all.filter((page) => stack.includes(page) || (isTab(page.path) && !closed.includes(page)));
    const leaving = all.filter((page) => !staying.includes(page));
    view.alive = staying;
    view.stack = stack;
    // A page that names no orientation leaves the last lock as it is.
    if (after?.definition?.orientation) pages.lockOrientation(after.definition.orientation);
    // Going back from the only page, or switching to the tab on show, moves nothing and tells
    // nobody.
    if (before === after) return;
    if (before && staying.includes(before)) emit(before, "hide");
    for (const page of leaving) emit(page, "unload");
    // In the background the show is left to the visibilitychange listener in onApp.
    if (!document.hidden) emit(after, "show");
  }

  const pages: Pages = {
    navigateTo(address) {
      if (isTab(parseAddress(address).path)) pages.switchTab(address);
      else arrange([...view.stack, open(address)]);
    },
    redirectTo(address) {
      const { path } = parseAddress(address);
      // A tab starts a new stack. Otherwise just the top is replaced: home, detail becomes home,
      // login.
      const below = isTab(path) ? [] : view.stack.slice(0, -1);
      // Naming the living tab too keeps a second copy of it from staying alive.
      arrange([...below, open(address)], [top(), livingTab(path)]);
    },
    reLaunch: (address) => arrange([open(address)], view.alive),
    // A living tab returns with the query it was opened with.
    switchTab: (address) => arrange([livingTab(parseAddress(address).path) ?? open(address)]),
    navigateBack: (delta = 1) => arrange(view.stack.slice(0, Math.max(1, view.stack.length - delta))),

    onApp({ launch, show, hide }) {
      // Before the mount, so that launch and show come ahead of any page's load.
      onBeforeMount(() => {
        launch?.({ query: startQuery });
        if (!document.hidden) show?.();
      });
      document.addEventListener("visibilitychange", () => {
        if (!document.hidden) show?.();
        emit(top(), document.hidden ? "hide" : "show");
        if (document.hidden) hide?.();
      });
    },
    onPage(handlers) {
      const page = inject(pageKey);
      if (!page) throw new Error("onPage belongs into the set-up of a page");
      // The handlers join only after load, so they hear no event earlier. A page that was covered
      // while it loaded gets its show when it comes back on top.
      onBeforeMount(() => {
        handlers.load?.(page.query);
        page.handlers.add(handlers);
        if (page === top() && !document.hidden) handlers.show?.();
      });
      // Vue removes the component only after arrange has returned, so unload still reaches these
      // handlers.
      onScopeDispose(() => page.handlers.delete(handlers));
    },
    h5Qrcode(scan) {
      for (const handlers of view.stack.at(-2)?.handlers ?? []) handlers.h5Qrcode?.(scan);
    },

    setTitle(text) {
      const page = top();
      if (page) page.title = text;
    },
    setTabItem({ index, ...item }) {
      // The view is reactive only at its top level; a change inside the old array would go
      // unnoticed.
      view.tabs = view.tabs.map((tab, at) => (at === index ? { ...tab, ...item } : tab));
    },
    setTabStyle(style) {
      view.tabStyle = style;
    },
    lockOrientation(orientation) {
      document.documentElement.dataset.orientation = orientation;
      // Browsers lock only a full screen, and some never.
      const screen = globalThis.screen?.orientation as { lock?(orientation: string): Promise<void> } | undefined;
      screen?.lock?.(orientation).catch(() => {});
    },
    preload(beginnings) {
      for (const [address, page] of Object.entries(table)) {
        // A failure is ignored here, as opening the page calls the loader again and reports it
        // then.
        if (beginnings.some((beginning) => address.startsWith(beginning))) page.component().catch(() => {});
      }
    },
  };

  /** The back key: gives false when it has nothing to go back to. */
  function pressBack(): boolean {
    // One press does one thing: it dismisses the topmost layer, else a page may claim it, else the
    // top page closes. Only when none of these applies is the user told to press again.
    const layer = layers.at(-1);
    if (layer) layer.answer(layer.dismissed);
    else if ([...(top()?.handlers ?? [])].some((handlers) => handlers.backPress?.())) return true;
    else if (view.stack.length > 1) pages.navigateBack();
    else {
      dialogs.toast({ title: text.pressAgain });
      return false;
    }
    return true;
  }

  // A reload, another address or a closed tab ends every page.
  addEventListener("pagehide", () => {
    for (const page of view.alive) emit(page, "unload");
  });

  // Kept from the start, since the address may have changed by the time launch gets it.
  const startQuery = parseAddress(location.search).query;
  // "#/login?key=1" opens "/login?key=1"; without a hash the table's first page opens. It has to
  // follow the definition of pages, which arrange uses to lock the orientation.
  arrange([open(location.hash.slice(1) || (Object.keys(table)[0] ?? ""))]);
  watchBackButton(pressBack, pages.navigateTo);
  return { ...pages, view, load, pressBack };
}
