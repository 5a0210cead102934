import { closeDialog, closeToast } from "vant";
import { onTestFinished, vi } from "vitest";
import { nextTick } from "vue";
import { hostCallbacks } from "../src/online/host/callbacks.ts";
import { socket } from "../src/online/platform/socket.ts";
import { createOnlineApp } from "../src/online/start.ts";
import type { InitMessage, OnlineMessage } from "../src/protocol/host.ts";
import { resBuffer } from "../src/protocol/platform/frame.ts";
import { commandSession } from "../src/sample/platform/commands.ts";
import { groups, type Vehicle } from "../src/sample/platform/fleet.ts";
import { SamplePlatform } from "../src/sample/platform/platform.ts";
import { answerRequest } from "../src/sample/platform/requests.ts";
import { insidePage } from "../src/ui/phone.ts";
import { phoneNetwork } from "../src/ui/phoneNetwork.ts";

/** The sample vehicles drive by the clock, from the moment that their module loads: so that is set before. */
const NOW = vi.hoisted(() => {
  vi.setSystemTime(new Date(2026, 2, 10, 12));
  return Date.now();
});

interface Options {
  /** Further keys of the start query. */
  start?: Record<string, string>;
  /** Changes to what the shell hands over; false for a shell that stays silent. */
  init?: Partial<InitMessage["body"]> | false;
  /** Runs before the application starts, for example to set the platform's `onRequest`. */
  prepare?(platform: SamplePlatform): void;
}

/**
 * Starts the online application at a route, as the shell does for the sample platform's manager and its first vehicle.
 * It runs until the test ends, without a network and on a fake clock, which a test moves with `pass`.
 * The test file begins with `// @vitest-environment happy-dom`.
 */
export async function openOnlinePage(route: string, options: Options = {}) {
  vi.useFakeTimers({ now: NOW });
  const platform = new SamplePlatform();
  platform.port = 8337;
  options.prepare?.(platform);
  const vehicle = platform.vehicles[0] as Vehicle;
  const wire = connect(platform);

  const posted: OnlineMessage[] = [];
  vi.spyOn(insidePage, "postMessage").mockImplementation(({ data }) => {
    posted.push(JSON.parse(JSON.stringify(data)));
  });

  const query = { hash: route.replace(/^\//, ""), la: "en", deviceId: vehicle.deviceId, ...options.start };
  const pairs = Object.entries(query).map(([key, value]) => `${key}=${encodeURIComponent(value)}`);
  history.replaceState(null, "", `?${pairs.join("&")}`);
  sessionStorage.clear();
  const { app, router } = await createOnlineApp();
  const element = document.body.appendChild(document.createElement("div"));
  app.mount(element);
  onTestFinished(async () => {
    app.unmount();
    element.remove();
    socket.close();
    closeToast();
    closeDialog();
    // A page that was left goes on stopping its streams, at most until the requests time out.
    await vi.advanceTimersByTimeAsync(60_000);
    vi.restoreAllMocks();
    vi.useRealTimers();
  });

  /** Moves the clock on, waits for pages that are being loaded, and lets them draw. */
  async function pass(ms = 0) {
    await vi.advanceTimersByTimeAsync(0);
    await vi.dynamicImportSettled();
    await vi.advanceTimersByTimeAsync(ms);
    await nextTick();
  }
  const body = { ...initBody(platform, vehicle), ...options.init };
  hostCallbacks.receiveDataFromApp?.((options.init === false ? null : { code: 60000, body }) as InitMessage);
  await pass(500);
  await pass();

  /** By its id, or by the end of its id when that begins with "-". */
  const byId = (id: string) =>
    document.querySelector<HTMLElement>(id.startsWith("-") ? `[id$="${id}"]` : `[id="${id}"]`);
  function find(id: string) {
    const found = byId(id);
    if (!found) throw new Error(`No element "${id}" in: ${element.textContent}`);
    return found;
  }
  const shown = (selector: string) =>
    [...document.querySelectorAll<HTMLElement>(selector)].filter(({ style }) => style.display !== "none");

  return {
    platform,
    vehicle,
    router,
    /** What the shell has got. */
    posted,
    /** The shell's side of the global callbacks. */
    host: hostCallbacks,
    ...wire,
    pass,
    find,
    has: (id: string) => byId(id) !== null,
    text: (id?: string) => ((id ? find(id) : document.body).textContent ?? "").replace(/\s+/g, " ").trim(),
    /** The text of the open toast or mask; undefined when there is none. */
    toast: () => shown(".van-toast:not(.van-fade-leave-active)").at(-1)?.textContent?.trim(),
    takesTaps: () => !document.body.classList.contains("van-toast--unclickable"),
    async tap(target: string | HTMLElement) {
      // Vue doesn't pass a click on to handlers that were attached in the same millisecond.
      vi.setSystemTime(Date.now() + 1);
      (typeof target === "string" ? find(target) : target).click();
      await pass();
    },
    async back() {
      document.querySelector<HTMLElement>(".van-nav-bar__left")?.click();
      await pass();
    },
    async type(id: string, text: string) {
      const input = find(id).querySelector("input") ?? (find(id) as HTMLInputElement);
      input.value = text;
      input.dispatchEvent(new Event("input"));
      await nextTick();
    },
  };
}

function initBody({ users: [user], port }: SamplePlatform, vehicle: Vehicle): InitMessage["body"] {
  const { deviceId, deviceName, id } = vehicle;
  return {
    httpUserInfo: { userName: user?.userName, sessionId: "", userGuid: "" },
    serverInfo: {},
    serverList: [],
    httpInfo: { ip: "127.0.0.1", port: String(port), username: user?.userName, password: user?.password },
    deviceData: { deviceId, deviceName, devMaxChn: 4, deviceState: 1, nodeId: id },
    deviceInfo: { platform: "android" },
    collectInfo: [],
    searchList: [],
    rootNode: { ...groups[0], name: `${groups[0]?.text} [156/200]|0` },
    allTreeNode: [],
    permitData: "",
    versionType: 0,
    permitAllData: {},
    commonOpen: "00,01,06,07,08",
    defaultStyle: { themeColor: "#2979ff" },
    iosVersion: "0",
    appType: "app",
  };
}

/** Puts the platform behind the phone's network. */
function connect(platform: SamplePlatform) {
  /** Each request's path or frame's code, in order. */
  const asked: string[] = [];
  const line = { loss: "", sockets: [] as Record<string, (bytes?: Uint8Array) => void>[] };
  const passes = async (name: string, body: Uint8Array) => {
    asked.push(name);
    return (await platform.onRequest(name, body)) !== false;
  };

  vi.spyOn(phoneNetwork, "request").mockImplementation(({ url, data, header = {}, reply: form }) => {
    const path = new URL(url).pathname.slice(1);
    const sent = Buffer.from(data instanceof Uint8Array ? data : JSON.stringify(data ?? {}));
    const headers = Object.fromEntries(Object.entries(header).map(([name, value]) => [name.toLowerCase(), value]));
    const done = (async () => {
      const { status = 404, body = "" } = (await answerRequest(platform, path, headers, sent)) ?? {};
      if (!(await passes(path, sent))) await new Promise(() => {});
      return { statusCode: status, header: {}, data: form === "bytes" ? body : JSON.parse(String(body)) };
    })();
    return { done, abort() {} };
  });

  vi.spyOn(phoneNetwork, "requestsTo").mockResolvedValue(false);
  vi.spyOn(phoneNetwork, "socket").mockImplementation(() => {
    const answer = commandSession(platform);
    const on: (typeof line.sockets)[number] = {};
    line.sockets.push(on);
    queueMicrotask(() => on[line.loss || "open"]?.());
    return {
      async send(bytes) {
        const { code = 0, body } = resBuffer(bytes);
        const replies = answer(code, body);
        if (await passes(String(code), body)) for (const reply of replies) on.message?.(reply);
      },
      close() {},
      on(event: string, handler: (value: never) => void) {
        on[event] = handler as () => void;
        return () => {};
      },
    };
  });

  return {
    asked,
    /** Cuts the socket, or lets the platform close it; until `mendLine` a new one fares no better. */
    cutLine(loss: "error" | "close" = "error") {
      line.loss = loss;
      line.sockets.at(-1)?.[loss]?.();
    },
    mendLine() {
      line.loss = "";
    },
  };
}
