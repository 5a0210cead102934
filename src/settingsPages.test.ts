// @vitest-environment happy-dom
// @vitest-environment-options { "url": "http://localhost/tool.html?la=en" }
import { describe, expect, test, vi } from "vitest";
import { defineComponent, h, onErrorCaptured, ref } from "vue";
import { loadRouteLocation } from "vue-router";
import { openCanvasPage } from "../test/canvasPage.ts";
import { LATEST } from "./protocol/recorder/ledger.ts";
import { createSampleVehicle, leaveOut, type SampleVehicle } from "./sample/recorder/vehicle.ts";
import { router as operations, routerInstall, wifiArray } from "./shell/edition/routes.ts";
import { extendList, startList } from "./shell/link/functionList.ts";
import App from "./tool/App.vue";
import { parseCommand } from "./tool/kit/command.ts";
import { goBackOnePage } from "./tool/kit/returnKey.ts";
import { router } from "./tool/router.ts";

const entries = [...operations.flatMap(({ children }) => children), ...wifiArray, ...routerInstall]
  .filter(({ type }) => type !== "pageG")
  .map(({ path }) => path);
const routeOf = (entry: string) => router.resolve(`/${entry.split("@")[0]}`).matched[0]?.path ?? "";

/** The pages that another one opens: the first page, and what is tapped there, else its first row that leads on. */
const secondLevel: Record<string, [from: string, tapped?: string]> = {
  "/SettingsIP": ["/WifiSettings", "[id$=btn-entry-0]"],
  "/ServeInfo": ["/PlatformSettings"],
  "/CameraInfo": ["/CameraSettings", ".tile"],
  "/CodeStreamDetails": ["/CodeStream"],
  "/AlarmInfo": ["/Alarm"],
  "/MX740AlarmInfo": ["/MX740Alarm"],
  "/AlarmConfigDetails": ["/AlarmConfig"],
  "/TemperatureSensingStateDetails": ["/TemperatureSensingState"],
  "/MX740TemperatureSensingStateDetails": ["/MX740TemperatureSensingState"],
  "/ComInfo": ["/ComSettings"],
  "/MX740ComInfo": ["/MX740ComSettings"],
  "/OilBefore3011": ["/ToilLevel"],
  "/TyrepressureDerails": ["/Tyrepressure"],
  "/PTZInfo": ["/PTZSettings"],
  "/bleInfo": ["/bleSettings"],
  "/simpleItem": ["/simpleAlarm", ".link"],
  "/GSensorItem": ["/GSensorSettings"],
  "/reverseCanvas": ["/ReversingCamera", ".actions button"],
  "/ADASCanvas": ["/ADASCalibration", "main button"],
};
/** These read and write no record. */
const others = ["/", "/decodeProto", "/videoStream", "/wifiVideoPlay", "/wifiVideoDownload", "/wifiInAndOut"];

/** No menu opens these, and they need nothing of the page before. Some ask for what their entry names. */
const unlisted = [
  "CarInfoCompany@$BUS",
  "OilParam@$OILPARAMV3",
  "bsd_sensitivity",
  "dsm_sensitivity",
  "adas_sensitivity",
  "AlarmConfig",
  "BurglarAlarm",
  "DSM1",
  "DSM2",
  "Demarcate",
  "OneeireTable",
  "BSD",
  "ActualTime",
  "ADASCalibration",
  "wifiRealPlay",
  "MX740",
  "WifiAp",
  "IOmanagement",
];

/** What an untouched Save may change, and which replies a page takes that it has not asked for yet. */
const exceptions: Record<string, { changes?: RegExp; takes?: RegExp; isForm?: false; moves?: true; acts?: true }> = {
  // The default rectangle is pulled in from the border, where no finger could take it.
  "/DSM1Canvas": { changes: /^\$DRIVERPOSITION/ },
  // The list that its Search button asks for.
  "/TemperatureSensingStateDetails": { takes: /^\$SEARCHTEMPSENSORLIST/ },
  "/MX740TemperatureSensingStateDetails": { takes: /^\$MX740SEARCHTEMPSENSORLIST/ },
  "/AlarmConfigDetails": { isForm: false },
  // They show whatever comes, and save nothing of it.
  "/TextSend": { takes: /./ },
  "/OilParam": { takes: /./, isForm: false },
  // Opened anew they show something else: the time goes on, inputs change, a camera that is off has no resolution, no row
  // is ticked yet, and an input is found by its function.
  "/SystemTime": { moves: true },
  "/wifiRealPlay": { moves: true },
  "/CameraInfo": { moves: true },
  "/LoadSettings": { moves: true },
  "/AlarmIoInfo": { moves: true },
  // Their buttons do something else than to save what is set.
  "/ADAS": { acts: true },
  "/ADASCalibration": { acts: true },
  "/Outage": { acts: true },
};

const firstLevel = [...entries, ...unlisted].filter((entry) => !others.includes(routeOf(entry)));

/** A page of a menu is in it by itself. */
const ways = firstLevel.flatMap((entry) => {
  const route = routeOf(entry);
  const below = Object.entries(secondLevel).filter(([, [from]]) => from === route);
  return [
    { entry, route, tapped: "" },
    ...below.map(([route, [, tapped = ".link, .van-cell--clickable"]]) => ({ entry, route, tapped })),
  ];
});

/** Longer than any page reads or saves. */
const WAIT = 6000;
const nameOf = (command: string) => parseCommand(command).name;
const recordsOf = (vehicle: SampleVehicle) => vehicle.exportFile().match(/(?<==)\$.*/g) ?? [];
/** "05" and "5.0" are the same to a recorder. */
const plain = (record: string | null) =>
  String(record).replace(/(?<=,)-?[\d.]+(?=[,;])/g, (text) => String(Number(text) || text));

/** What the shell tells the tool about the sample vehicle. */
const sample = createSampleVehicle();
const { functionList, functionListStr, runStatusList } = ["$IOSIGNALTYPEV3", "$UARTSET", "$SYSTEMINFO"].reduce(
  (list, query) => extendList(list, sample.query(query) ?? ""),
  { ...startList(sample.query("$SUPPORTFUNCTION") ?? "", 1), runStatusList: [] as string[] },
);
const start = { version: "3.1.0", funcList: functionList.join(), functionListStr, runStatusList: runStatusList.join() };

async function open({ entry, route, tapped }: (typeof ways)[number], delay = 0) {
  for (const path of [routeOf(entry), route]) await loadRouteLocation(router.resolve(path));
  const errors: unknown[] = [];
  const isShown = ref(false);
  const Tool = defineComponent(() => {
    onErrorCaptured((error) => {
      errors.push(error);
      return false;
    });
    return () => isShown.value && h(App);
  });
  const page = await openCanvasPage(Tool, { start: { ...start, param: entry }, firstWait: 0, delay });

  /** Presses the button that is shown with this text, and says yes to a question. */
  async function press(text: RegExp, wait = WAIT) {
    const buttons = [...document.querySelectorAll("button")];
    const button = buttons.find(({ id, textContent }) => text.test(id) || text.test(textContent.trim()));
    button?.click();
    await page.pass(0);
    document.querySelector<HTMLElement>(".van-dialog:not([style*=none]) .van-dialog__confirm")?.click();
    await page.pass(wait);
  }

  return {
    ...page,
    errors,
    /** Goes to the page anew. False when its list offers no way there. `wait` is how long the page is open then. */
    async visit(wait = WAIT) {
      isShown.value = false;
      await router.push(routeOf(entry));
      isShown.value = true;
      await page.pass(0);
      await page.pass(tapped ? WAIT : wait);
      if (!tapped) return true;
      document.querySelector<HTMLElement>(tapped)?.click();
      await page.pass(wait);
      return router.currentRoute.value.path === route;
    },
    query: (wait?: number) => press(/^searchBtn$/, wait),
    /** Whether Return, which stays without effect here, asks before it leaves the page. */
    async asks() {
      const back = vi.spyOn(router, "back").mockReturnValue();
      goBackOnePage();
      await page.pass(0);
      const cancel = document.querySelector<HTMLElement>(".van-dialog:not([style*=none]) .van-dialog__cancel");
      cancel?.click();
      await page.pass(500);
      back.mockRestore();
      return cancel !== null;
    },
    /** Gives the settings that were sent. */
    async save() {
      page.posted.length = 0;
      await press(/^(confrimBtn|Save)$/);
      return page.posted.flatMap((message) => (message.code === 10002 ? message.send : []));
    },
    /** All that can be read: texts, fields, switches and figures. */
    shown: () =>
      [
        ...[...document.querySelectorAll("[data-v-app]")].map((root) => root.textContent),
        ...[...document.querySelectorAll("input, textarea")].map((field) => (field as HTMLInputElement).value),
        ...[...document.querySelectorAll("[aria-checked]")].map((control) => control.getAttribute("aria-checked")),
        JSON.stringify(page.shapes()),
      ].join("|"),
  };
}

/** All that can be edited now, by a name that outlasts a new drawing. */
function controls(): Map<string, HTMLElement> {
  const found = new Map<string, HTMLElement>();
  const editable =
    "input:not([disabled], [readonly], [type=range]), [role=switch], [role=checkbox], .van-cell--clickable";
  for (const control of document.querySelectorAll<HTMLElement>(`main :is(${editable})`)) {
    if (control.matches(":has(input, [role])") || control.ariaDisabled === "true") continue;
    const label = control.id || control.closest(".van-cell")?.querySelector(".van-cell__title")?.textContent || "";
    let name = label;
    for (let more = 2; found.has(name); more++) name = `${label} ${more}`;
    found.set(name, control);
  }
  return found;
}
const settingOf = (control?: HTMLElement) =>
  (control as HTMLInputElement | undefined)?.value ??
  control?.getAttribute("aria-checked") ??
  control?.textContent ??
  "";
function settingsOf(names: Iterable<string>) {
  const shown = controls();
  return Object.fromEntries(
    [...names].flatMap((name) => (shown.has(name) ? [[name, settingOf(shown.get(name))]] : [])),
  );
}

/** Types, switches, or picks another text, all while the clock stands still. */
async function change(control: HTMLElement, pass: (ms: number) => Promise<void>) {
  if (control instanceof HTMLInputElement) {
    control.value = control.value === "7" ? "8" : "7";
    control.dispatchEvent(new Event("input"));
    control.dispatchEvent(new Event("blur"));
    return pass(0);
  }
  control.click();
  await pass(0);
  const popup = [...document.querySelectorAll<HTMLElement>(".van-popup")].find(({ style }) => style.display !== "none");
  const other = popup?.querySelector<HTMLElement>(".van-picker-column__item:not(.van-picker-column__item--selected)");
  other?.click();
  await pass(0);
  popup?.querySelector<HTMLElement>(".van-picker__confirm")?.click();
  await pass(0);
}

test("each page is opened as its user opens it: one that another page opens has a line in `secondLevel`", () => {
  const known = [...others, ...ways.map(({ route }) => route)];
  expect(router.getRoutes().flatMap(({ path }) => (known.includes(path) ? [] : path))).toEqual([]);
});

describe.each(ways)("$route from $entry", (way) => {
  const { changes, takes, isForm, moves, acts } = exceptions[way.route] ?? {};

  test("an untouched Save leaves the records as they were", async () => {
    const page = await open(way);
    const { vehicle } = page;
    const answers = vi.spyOn(vehicle, "query");
    expect(await page.visit(), "`secondLevel` names what opens the page").toBe(true);
    const queries = [...new Set(answers.mock.calls.flat())];
    // Some records are made only when they are first written; the replies tell of those.
    const stored = recordsOf(vehicle).map(nameOf);
    const records = () => {
      const copy = createSampleVehicle();
      copy.importFile(vehicle.exportFile());
      return [...recordsOf(copy).filter((record) => stored.includes(nameOf(record))), ...queries.map(copy.query)]
        .map(plain)
        .filter((record) => !changes?.test(record));
    };
    const [before, now] = [records(), Date.now()];
    const saved = await page.save();
    if (way.tapped && isForm !== false) expect(saved).not.toEqual([]);
    vi.setSystemTime(now);
    expect(records()).toEqual(before);
    expect(document.querySelector("[type=password]"), "browsers fill in a login of their user").toBeNull();
    expect(page.errors).toEqual([]);
  });

  test("a foreign reply changes nothing", async () => {
    const page = await open(way);
    const { vehicle } = page;
    const answers = vi.spyOn(vehicle, "query");
    vehicle.set = () => true;
    await page.visit();
    const now = Date.now();
    const saved = await page.save();
    const own = [...page.sent, ...answers.mock.results.map(({ value }) => value ?? "")].map(nameOf);
    const shown = page.shown();
    for (const reply of [`$OTHER${",1".repeat(60)};`, ...recordsOf(sample)]) {
      if (own.includes(nameOf(reply)) || takes?.test(reply)) continue;
      await page.reply(reply);
      expect(page.shown(), reply).toBe(shown);
    }
    vi.setSystemTime(now);
    expect(await page.save()).toEqual(saved);
    expect(page.errors).toEqual([]);
  });

  test.skipIf(isForm === false)(
    "with answers that take three seconds, what the user sets stays until Query, and is what the recorder gets",
    async () => {
      const page = await open(way, 3000);
      await page.visit(100);
      vi.spyOn(router, "push").mockResolvedValue(undefined); // what leads to other pages is no setting
      const editAll = async (steps: number) => {
        const kept = new Map<string, string>();
        for (let step = 0; step < steps; step++) {
          for (const [name, value] of Object.entries(settingsOf(kept.keys()))) expect(value, name).toBe(kept.get(name));
          for (const [name, control] of controls()) {
            if (kept.has(name) || control.closest("[inert]")) continue;
            await change(control, page.pass);
            kept.set(name, "");
          }
          for (const [name, value] of Object.entries(settingsOf(kept.keys()))) kept.set(name, value);
          await page.pass(400);
        }
        return kept;
      };
      await editAll(30);
      document.getElementById("searchBtn")?.click();
      await page.pass(200);
      const kept = await editAll(15); // Query fills the form once

      const said = settingsOf(kept.keys());
      await page.save();
      if (moves || document.querySelector(".van-toast")?.textContent !== "Setup succeeded") return;
      vi.mocked(router.push).mockRestore();
      await page.visit(12_000);
      expect(settingsOf(kept.keys())).toEqual(said);
      expect(page.errors).toEqual([]);
    },
  );

  test("Return asks after a change, and only where Save would send something else", async () => {
    const page = await open(way);
    const { vehicle } = page;
    vehicle.set = () => true;
    await page.visit();
    expect(await page.asks()).toBe(false);
    const now = Date.now();
    const save = async () => {
      vi.setSystemTime(now);
      return String(await page.save());
    };
    const usual = await save();
    for (const name of controls().keys()) {
      await page.visit();
      const control = controls().get(name);
      if (!control) continue;
      const push = vi.spyOn(router, "push").mockResolvedValue(undefined); // what leads to other pages is no setting
      await change(control, page.pass);
      push.mockRestore();
      const asked = await page.asks();
      const saved = await save();
      expect(asked, name).toBe(acts ?? saved !== usual);
      if (saved) expect(await page.asks(), name).toBe(false);
    }
  });

  test.skipIf(isForm === false || moves)(
    "a recorder that ignores every fifth question is read and written without a tap on Query",
    async () => {
      const page = await open(way);
      await page.visit();
      // What an entry shows of the time goes on.
      const shown = () => page.shown().replace(/\d+:\d+/g, "");
      const whole = shown();
      leaveOut(page.vehicle, 5);
      for (let opened = 0; opened < 4; opened++) {
        await page.visit(11_000);
        for (let tries = 0; tries < 8 && shown() !== whole; tries++) await page.pass(5000);
        expect(shown()).toBe(whole);
      }
      if (way.tapped) expect(await page.save()).not.toEqual([]);
      expect(page.errors).toEqual([]);
    },
  );

  // The clock goes on meanwhile.
  test.skipIf(way.route === "/SystemTime")(
    "after Query, with each question left out once, a Save sends what the recorder has now, or nothing and says so",
    async () => {
      const page = await open(way);
      const { vehicle } = page;
      const answer = vehicle.query;
      vehicle.set = () => true;
      let leftOut = "";
      /** These digits take each other's place in all that the recorder has. */
      let swapped = /$^/g;
      const now = (fields: string) => fields.replace(swapped, (digit) => "021436587".charAt(Number(digit)));
      vehicle.query = (query) => {
        const isLeftOut = nameOf(query) === leftOut;
        if (isLeftOut) leftOut = "";
        return isLeftOut ? null : (answer(query)?.replace(/(?<=,).*/s, now) ?? null);
      };
      await page.visit();

      const queries = new Set<string>();
      const states: [swapped: RegExp, saved: string[]][] = [];
      for (swapped of [/[12]/g, /$^/g, /[3-8]/g]) {
        page.sent.length = 0;
        await page.query();
        for (const query of page.sent) queries.add(nameOf(query));
        states.push([swapped, await page.save()]);
      }
      for (const query of queries) {
        for (const [state, expected] of states) {
          [swapped, leftOut] = [state, query];
          await page.query(1000);
          while (document.querySelector("main [inert]")) await page.pass(500);
          const saved = await page.save();
          expect(expected, `without ${query}`).toEqual(expect.arrayContaining(saved));
          if (saved.length === 0 && expected.length > 0)
            expect(document.querySelector(".van-toast")?.textContent).toMatch(/please wait|Setup failed/);
          await page.pass(LATEST); // nothing is owed any more
        }
      }
    },
  );

  test("a reply cut short throws nothing and saves no NaN or undefined", async () => {
    const page = await open(way);
    const { vehicle } = page;
    const answer = vehicle.query;
    vehicle.set = () => true;
    /** The most fields that the replies to each command have. */
    const lengths = new Map<string, number>();
    const fieldsOf = (reply: string) => reply.replace(/;$/, "").split(/(?=[,*#|!])/);
    let cut = { name: "", length: 0, reply: "" };
    vehicle.query = (query) => {
      const reply = answer(query);
      if (reply === null) return null;
      const [name, fields] = [nameOf(query), fieldsOf(reply)];
      lengths.set(name, Math.max(fields.length, lengths.get(name) ?? 0));
      if (name !== cut.name) return reply;
      cut.reply = `${fields.slice(0, cut.length).join("")};`;
      return cut.reply;
    };
    await page.visit();

    for (const [name, whole] of [...lengths]) {
      // From short to long, so that no field is left over from the reply before.
      for (let length = 1; length < whole; length++) {
        cut = { name, length, reply: "" };
        if (length > 1) await page.query();
        if (!cut.reply) await page.visit();
        expect(page.shown(), cut.reply).not.toMatch(/NaN|undefined/);
        expect(String(await page.save()), cut.reply).not.toMatch(/NaN|undefined/);
        expect(page.errors, cut.reply).toEqual([]);
      }
    }
  });
});
