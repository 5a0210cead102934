import { spawn } from "node:child_process";
import { once } from "node:events";
import { createServer } from "node:net";
import { resolve } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { PATIENCE } from "./launch.ts";

/** A page that gives no answer for so long hangs. */
const HANGS = 60_000;
/** What a step meets while the page is on its way. */
const NOT_YET = /^(no such (element|frame|window)|stale element|element (not interactable|click intercepted))/;

const driver =
  process.platform === "darwin"
    ? 'safaridriver -p "$0"; kill -9 0'
    : `Xvfb -displayfd 1 -screen 0 1400x1000x24 -nolisten tcp |
       { read number && DISPLAY=:$number WebKitWebDriver -p "$0"; kill -9 0; }`;

async function freePort() {
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  const address = server.address();
  server.close();
  return typeof address === "object" && address?.port;
}

async function retry<Result>(step: () => Promise<Result>, notYet: RegExp): Promise<Result> {
  for (const end = Date.now() + PATIENCE; ; await pause(100)) {
    try {
      return await step();
    } catch (error) {
      if (!notYet.test((error as Error).message) || Date.now() > end) throw error;
    }
  }
}

/** What shows just this text. */
export const withText = (text: string) => `//*[normalize-space(text())="${text}"]`;

type Place = [across: number, down: number];
export type Safari = Awaited<ReturnType<typeof startSafari>>;

/**
 * Safari's engine with a page of a phone's size, driven by WebDriver. `what` is a selector or an XPath; what is there
 * but hidden doesn't count.
 */
export async function startSafari() {
  if (process.platform === "win32") throw new Error("there is none for Windows");
  const port = await freePort();
  // The driver, its display and its browser are one group. It ends with the pipe, so also when this process is killed.
  const group = spawn("sh", ["-c", `{ ${driver}; } & cat; kill -9 0`, `${port}`], {
    detached: true,
    stdio: ["pipe", "ignore", "ignore"],
    env: {
      ...process.env,
      DBUS_SESSION_BUS_ADDRESS: "disabled:", // else it starts a bus, which stays
      LIBGL_ALWAYS_SOFTWARE: "1",
      WEBKIT_DISABLE_SANDBOX_THIS_IS_DANGEROUS: "1", // a container allows none
    },
  });
  const ended = once(group, "exit");
  let session = "";

  async function call(method: "GET" | "POST" | "DELETE", path: string, body?: object) {
    const reply = await fetch(`http://127.0.0.1:${port}${session}${path}`, {
      method,
      body: JSON.stringify(body),
      signal: AbortSignal.timeout(HANGS),
    }).catch((error) => {
      throw error.name === "TimeoutError" ? new Error(`The page hangs: no answer to ${path}`) : error;
    });
    const { value } = await reply.json();
    if (value?.error) throw new Error(`${value.error}: ${value.message}`);
    return value;
  }

  async function find(what: string, mayHide = false) {
    const using = what.startsWith("/") ? "xpath" : "css selector";
    for (const element of await call("POST", "/elements", { using, value: what })) {
      const path = `/element/${Object.values(element)[0]}`;
      if (mayHide || (await call("GET", `${path}/displayed`))) return { element, path };
    }
    throw new Error(`no such element: ${what}`);
  }
  const act = (what: string, action: string, body = {}, mayHide = false) =>
    retry(async () => {
      const { element, path } = await find(what, mayHide);
      // The driver scrolls only as far as behind the bar at the bottom.
      const script = 'arguments[0].scrollIntoView({ block: "center" })';
      await call("POST", "/execute/sync", { script, args: [element] });
      await call("POST", `${path}/${action}`, body);
    }, NOT_YET);

  async function end() {
    // Safari takes no other session before this one has ended; a page that hangs doesn't end it.
    if (session) await Promise.race([call("DELETE", "").catch(() => {}), pause(5000, null, { ref: false })]);
    group.stdin.end();
    await ended;
  }

  try {
    await retry(() => {
      if (group.signalCode) throw new Error("its driver doesn't run");
      return call("GET", "/status");
    }, /fetch failed/);
    const { sessionId } = await call("POST", "/session", { capabilities: {} });
    session = `/session/${sessionId}`;
    await call("POST", "/window/rect", { x: 0, y: 0, width: 390, height: 844 });
  } catch (error) {
    await end();
    throw error;
  }

  return {
    end,
    open: (url: string) => call("POST", "/url", { url }),
    reload: () => call("POST", "/refresh", {}),
    /** The browser's own button: it skips what a page has put into the history before it was touched. */
    back: () => call("POST", "/back", {}),
    find: (what: string) => retry(() => find(what), NOT_YET),
    tap: (what: string) => act(what, "click"),
    async type(what: string, text: string) {
      await act(what, "clear");
      await act(what, "value", { text });
    },
    /** Gives a file to an input, which may be hidden. */
    choose: (what: string, file: string) => act(what, "value", { text: resolve(file) }, true),
    /** From one place of an element to another, in shares of its width and height. */
    async drag(what: string, from: Place, to: Place) {
      const { x, y, width, height } = await call("GET", `${(await find(what)).path}/rect`);
      const move = ([across, down]: Place) => ({
        type: "pointerMove",
        duration: 200,
        x: Math.round(x + width * across),
        y: Math.round(y + height * down),
      });
      const actions = [move(from), { type: "pointerDown", button: 0 }, move(to), { type: "pointerUp", button: 0 }];
      await call("POST", "/actions", { actions: [{ type: "pointer", id: "mouse", actions }] });
    },
    /** Runs a function in the page. It can use nothing from outside. */
    run: <Result>(script: () => Result): Promise<Result> =>
      call("POST", "/execute/sync", { script: `return (${script})()`, args: [] }),
    enterFrame: () => retry(async () => call("POST", "/frame", { id: (await find("iframe")).element }), NOT_YET),
    leaveFrame: () => call("POST", "/frame", { id: null }),
  };
}
