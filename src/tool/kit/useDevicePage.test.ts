// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from "vitest";
import { defineComponent, h } from "vue";
import { openDevicePage } from "../../../test/devicePage.ts";
import { LOST } from "../../protocol/recorder/ledger.ts";
import { askAgain, callJSResult, callJSResult_Status, refused } from "../host/answers.ts";
import { useRemote } from "../host/postAN.ts";
import { expectResult } from "../host/saves.ts";
import DevicePage from "./DevicePage.vue";
import { type DeviceTalk, useDevicePage } from "./useDevicePage.ts";

type Options = Parameters<typeof useDevicePage>[0];

/**
 * Set by the set-up of the page opened last, so a test may use it only once `openDevicePage` has
 * run.
 */
let talk: DeviceTalk;
const pageWith = (options: Options, isReady = () => true) =>
  defineComponent(() => {
    talk = useDevicePage(options);
    return () => h(DevicePage, { title: "Test", page: talk, ready: isReady() }, () => "the form");
  });

const toast = () => document.querySelector(".van-toast")?.textContent;

test("a page takes only the replies that repeat its commands, whole and each on its own", async () => {
  const taken: string[][] = [];
  const others: string[] = [];
  await openDevicePage(
    pageWith({ replies: { $JTSVR: (fields) => taken.push(fields) }, rest: (text) => others.push(text) }),
  );
  // The name must match in full: $JTSVR2 merely begins like it, and $NETSTATE has it among its
  // fields. Of "$JTSVR,a,b;c,d;" what stands behind the first semicolon is dropped, and "$JTSVR;"
  // is a reply with no fields.
  for (const text of ["$JTSVR2,a;", "$NETSTATE,JTSVR*1;", ";", "$JTSVR,a,b;c,d;", "$JTSVR;"]) callJSResult(text);
  expect(taken).toEqual([["a", "b"], []]);
  expect(others).toEqual(["$JTSVR2,a;", "$NETSTATE,JTSVR*1;", ";"]);
});

test("a recorder that stays silent or sends an endless list is told of, and asking again is offered", async () => {
  const taken = vi.fn();
  const page = await openDevicePage(
    pageWith({ queries: () => [["$UNKNOWN", 0]], replies: { $UNKNOWN: taken } }, () => false),
  );
  // Each reply bears the right name but is far too long, with 96,000 and 32,000 characters of
  // entries, so the handler doesn't get it and the wait ends as if nothing had come.
  for (const entry of [",IN1~1", "*1"]) callJSResult(`$UNKNOWN,1${entry.repeat(16_000)};`);
  await page.pass(10_000);
  expect(taken).not.toHaveBeenCalled();
  expect(toast()).toBe("Query failed, please try again later");
  await page.tap("Query");
  await page.pass(100);
  expect(page.sent).toEqual(["$UNKNOWN", "$UNKNOWN"]);
});

test("what only reads is asked once more after 5 s and on a new link, what changes something is not", async () => {
  const taken: string[][] = [];
  const page = await openDevicePage(
    pageWith({
      queries: () => [["$A", 0]],
      read: async (request) => void taken.push(await request("$CHAIN")),
      replies: { $A: (fields) => taken.push(fields) },
    }),
    { firstWait: 0 },
  );
  // This command changes something, so it must be missing from both repeats below. `splice(0)`
  // empties the list at each check, which leaves just what was sent since.
  talk.send("$FORMAT,1");
  await page.pass(4900);
  expect(page.sent.splice(0)).toEqual(["$CHAIN", "$A", "$FORMAT,1"]);
  await page.pass(200);
  expect(page.sent.splice(0)).toEqual(["$CHAIN", "$A"]);
  // $A now has its answer, so the new link repeats $CHAIN alone; once that is answered too,
  // nothing is left to repeat.
  callJSResult("$A,1;");
  askAgain();
  await page.pass(100);
  expect(page.sent.splice(0)).toEqual(["$CHAIN"]);
  callJSResult("$CHAIN,2;");
  askAgain();
  await page.pass(15_000);
  expect([taken, page.sent]).toEqual([[["1"], ["2"]], []]);
});

test("what leaves before the login to a platform that is back isn't asked again, and a Save keeps its result", async () => {
  const results: boolean[] = [];
  const save = () => ["$A,1"];
  const page = await openDevicePage(pageWith({ save, replies: { $A: () => {} }, onStatus: (ok) => results.push(ok) }), {
    commands: { $A: { query: () => null, set: () => true } },
    delay: 3000,
  });
  talk.sendAll([["$A", 0]]);
  await page.pass(1000);
  // Taken 1000 ms after $A left and 1000 ms before "$A,2" and the Save leave. `askAgain` gets this
  // time and repeats just the query from before it.
  const openedAt = performance.now();
  await page.pass(1000);
  talk.sendAll([["$A,2", 0]]);
  talk.submit();
  await page.pass(1000);
  page.sent.length = 0;
  askAgain(openedAt);
  await page.pass(100);
  expect(page.sent).toEqual(["$A"]);
  await page.pass(15_000);
  expect(results).toEqual([true]);
});

test("what a platform refuses ends the wait and names the reason", async () => {
  const page = await openDevicePage(
    pageWith(
      {
        queries: () => [
          ["$A", 0],
          ["$B", 3000],
        ],
        replies: { $A: () => {}, $B: () => {} },
        save: () => ["$X,1"],
      },
      () => false,
    ),
  );
  // The refusal comes before $B leaves, and its reason must still stand once that query has left.
  refused(10546);
  await page.pass(2500);
  // The second question has just left.
  expect(document.querySelector(".van-empty__description")?.textContent).toBe("The device is offline");
  refused(10005);
  await page.pass(0);
  expect(toast()).toBe("The platform has a fault. Try again later");

  vi.spyOn(page.vehicle, "set").mockImplementation(() => {
    throw new Error("the platform answers in its place");
  });
  expect(() => talk.submit()).toThrow();
  callJSResult_Status("Fail", 30);
  await page.pass(0);
  expect(toast()).toBe("You don't have the right to do this");
  expect(() => talk.submit()).toThrow();
  callJSResult_Status("Fail", LOST);
  await page.pass(0);
  expect(toast()).toContain("hotspot disconnected");
  expectResult(); // of a setting that nobody has made
  // No Save waits for this result, so the toast keeps the reason of the last one.
  callJSResult_Status("Fail", 30);
  await page.pass(0);
  expect(toast()).toContain("hotspot disconnected");
});

test("one refused setting of a Save is a failure, whatever follows", async () => {
  const results: boolean[] = [];
  const save = vi.fn(() => ["$A,1", "$B,1", "$C,1"]);
  const page = await openDevicePage(pageWith({ save, onStatus: (ok) => results.push(ok) }));
  page.vehicle.change("$A", "$A,0;");
  // The refusal is in the middle: the success of $C behind it must not turn the Save into a good
  // one, and `onStatus` must run once for all three.
  page.vehicle.change("$B", { set: () => false });
  page.vehicle.change("$C", "$C,0;");
  talk.submit();
  expect(results).toEqual([false]);

  page.vehicle.change("$B", { set: () => true });
  talk.submit();
  expect(results).toEqual([false, true]);

  // Settings that a page sends by itself.
  for (const result of ["Fail", "Fail", "Success"]) callJSResult_Status(result);
  expect(results.slice(2)).toEqual([false, false, true]);
});

test("a Save that can't be made, or that nobody answers, says so", async () => {
  const save = vi.fn<NonNullable<Options["save"]>>(() => null);
  const page = await openDevicePage(pageWith({ save }));
  talk.submit();
  await page.pass(0);
  expect(page.sent).toEqual([]);
  expect(toast()).toBe("Setup failed");

  await page.pass(5000);
  save.mockReturnValue(["$X,1"]);
  // The setting throws on its way out, so no result follows, and the page itself must tell the
  // failure after its wait.
  vi.spyOn(page.vehicle, "set").mockImplementation(() => {
    throw new Error("the link is gone");
  });
  expect(() => talk.submit()).toThrow();
  await page.pass(10_000);
  expect(toast()).toBe("Setup failed");
});

test("a chain asks again three times, and a late reply still carries it on", async () => {
  const read = vi.fn();
  const page = await openDevicePage(
    pageWith({
      resends: 3,
      async read(request) {
        read(await request("$FIRST"));
        read(await request("$WEB3VERSION"));
      },
    }),
  );
  await page.pass(8000);
  expect(page.sent).toEqual(Array(4).fill("$FIRST"));
  expect(toast()).toBe("Query failed, please try again later");
  // The failure has been told, but the promise of `request` is still open: the late reply fulfils
  // it, and the chain goes on to $WEB3VERSION.
  callJSResult("$FIRST,late;");
  await page.pass(200);
  expect(read.mock.calls).toEqual([[["late"]], [["TVK3.1.4"]]]);
});

test("nothing of a page goes on when it is left", async () => {
  const late = vi.fn();
  const page = await openDevicePage(
    pageWith({
      queries: () => [["$A", 5000]],
      replies: { $A: late },
      read: async (request) => late(await request("$B")),
    }),
  );
  // Four waits are open when the page closes: a query to come, an unanswered `request`, a single
  // timer and a repeated one. None may call `late`, though 20 s then pass and the answers arrive.
  talk.later(5000, late);
  talk.every(5000, late);
  const before = page.sent.length;
  page.close();
  await page.pass(20_000);
  callJSResult("$A,1;");
  callJSResult("$B,1;");
  callJSResult_Status("Success");
  expect(late).not.toHaveBeenCalled();
  expect(page.sent).toHaveLength(before);
});

test("a page that polls and never gets its values stops waiting too", async () => {
  const page = await openDevicePage(pageWith({ rest: () => {} }, () => false));
  // The polls keep getting answers, but the page never becomes ready, and the answers must not put
  // off the end of its wait.
  talk.every(1000, () => talk.send("$WEB3VERSION"));
  await page.pass(12_000);
  expect(document.querySelector(".van-skeleton")).toBeNull();
});

test("a reply that comes after its page was left never fills the next page's form", async () => {
  const taken: string[][] = [];
  const sensor = (number: number) =>
    pageWith({ queries: () => [[`$TEMP,${number}`, 0]], replies: { $TEMP: (fields) => taken.push(fields) } });
  const silentOne = { commands: { $TEMP: { query: () => null } } };
  (await openDevicePage(sensor(1), silentOne)).close();
  await openDevicePage(sensor(2), silentOne);
  // The argument tells the two pages apart: a reply with 1 belongs to the closed page and is
  // dropped, although the name $TEMP fits the new one as well.
  callJSResult("$TEMP,1,first;");
  callJSResult("$TEMP,2,second;");
  expect(taken).toEqual([["2", "second"]]);
});

test("a form is locked until it is read, and then keeps what the user sets until Query", async () => {
  const values: string[] = [];
  const take = ([value = ""]: string[]) => values.push(value);
  const options = {
    queries: (): [string, number][] => [
      ["$A", 0],
      ["$B", 0],
    ],
    save: () => [],
    optional: ["$B"],
  };
  const page = await openDevicePage(pageWith({ ...options, replies: { $A: take, $B: take } }), { firstWait: 1000 });
  const form = () => document.querySelector<HTMLElement>(".form");
  expect(form()?.inert).toBe(true);
  callJSResult("$A,1;");
  // The reply to $A gives the optional $B its 3500 ms anew, so at 3000 the form is still locked
  // and at 4000 it is open.
  await page.pass(3000);
  expect(form()?.inert).toBe(true);
  await page.pass(1000); // some firmware never gives the other one
  expect(form()?.inert).toBe(false);
  // The click counts as the user's touch: from here late replies are ignored until Query asks for
  // the values afresh.
  form()?.click();
  for (const late of ["$B,2;", "$A,3;"]) callJSResult(late);
  expect(values).toEqual(["1"]);
  await page.tap("Query");
  await page.pass(100);
  callJSResult("$A,4;");
  expect(values).toEqual(["1", "4"]);
});

test("an answer from before a Save doesn't pass for that to Query", async () => {
  const values: string[] = [];
  const page = await openDevicePage(
    pageWith({
      queries: () => [["$A", 0]],
      replies: { $A: ([value = ""]) => values.push(value) },
      save: () => ["$A,2"],
    }),
    { commands: { $A: { query: () => null, set: () => true } }, firstWait: 100 },
  );
  talk.submit();
  await page.tap("Query");
  // The first reply still has the value from before the Save and must be passed over; the second
  // is the one that answers Query.
  for (const reply of ["$A,1;", "$A,2;"]) callJSResult(reply);
  expect(values).toEqual(["2"]);
});

test("what the recorder fills in is no change, and a change stays one until it is saved or read over", async () => {
  const form: Record<string, string> = {};
  const page = await openDevicePage(
    pageWith({
      queries: () => [["$A", 0]],
      replies: { $A: ([a = ""]) => Object.assign(form, { a }), $B: ([b = ""]) => Object.assign(form, { b }) },
      shown: ["$B"],
      draft: () => form,
      save: () => [`$A,${form.a}`],
    }),
    { commands: { $A: "$A,1;" } },
  );
  async function isChanged() {
    // Not awaited at once: with a change, `mayLeave` waits for the answer to its question, which
    // is given below. Cancel makes it false. Without a change there is no dialog, the click finds
    // nothing and the answer is true.
    const answer = talk.mayLeave();
    await page.pass(500);
    document.querySelector<HTMLElement>(".van-dialog:not([style*=none]) .van-dialog__cancel")?.click();
    return !(await answer);
  }
  const edit = (a: string) => {
    document.querySelector<HTMLElement>(".form")?.click();
    form.a = a;
  };
  // $B is in `shown` and writes into the draft, yet this isn't a change. The later one must not
  // hide the user's edit either.
  callJSResult("$B,late;");
  expect(await isChanged()).toBe(false);
  edit("2");
  callJSResult("$B,later;");
  expect(await isChanged()).toBe(true);

  // Now Save is refused and Query gets no answer. Neither may count the edit as settled, so
  // leaving must still ask after each.
  page.vehicle.change("$A", { query: () => null, set: () => false });
  for (const unanswered of ["Save", "Query"]) {
    await page.tap(unanswered);
    await page.pass(17_000);
    expect(await isChanged(), unanswered).toBe(true);
  }
  page.vehicle.change("$A", { query: () => "$A,3;", set: () => true });
  await page.tap("Query");
  await page.pass(1000);
  expect([form.a, await isChanged()]).toEqual(["3", false]);
  edit("4");
  await page.tap("Save");
  expect(await isChanged()).toBe(false);
});

test("through a platform the wait for an answer begins with the login, before which no query leaves", async () => {
  const atLogin: (() => void)[] = [];
  const onLogin = (run: () => void) => {
    atLogin.push(run);
    return () => {};
  };
  useRemote({ getCmd() {}, setCmd() {}, setOtherCmd() {}, getWsConnected: () => true, onLogin });
  // The remote outlives the page, so it must be taken away, or later tests would go through it.
  onTestFinished(() => useRemote(undefined));
  const options: Options = {
    queries: () => [["$A", 0]],
    read: async (request) => void (await request("$B")),
    replies: { $A: () => {} },
    optional: ["$A"],
    save: () => [],
  };
  const page = await openDevicePage(pageWith(options), { firstWait: 6000 });
  const isLocked = () => document.querySelector<HTMLElement>(".form")?.inert;
  // The waits count from here, not from the 6000 ms of `firstWait`: the optional $A is given up
  // after 3500, between the checks at 3000 and 4000.
  for (const run of atLogin.splice(0)) run();
  await page.pass(3000);
  expect(isLocked()).toBe(true);
  await page.pass(1000);
  expect(isLocked()).toBe(false);
  // $B isn't optional. 4000 ms after the login its failure isn't told yet; 6000 later, at 10,000,
  // it is.
  for (const isSilent of [false, true]) {
    expect(page.text().includes("Query failed")).toBe(isSilent);
    await page.pass(6000);
  }
});

test("a form that an earlier answer has opened keeps what is set before its own query leaves", async () => {
  const values: string[][] = [];
  const options: Options = { queries: () => [["$A", 500]], replies: { $A: (fields) => values.push(fields) } };
  const page = await openDevicePage(pageWith({ ...options, save: () => [] }), { firstWait: 100 });
  // This answer comes ahead of the page's own query and opens the form. The click then keeps what
  // is set: the query still leaves, but its reply "$A,2;" isn't taken.
  callJSResult("$A,1;");
  await page.pass(0);
  document.querySelector<HTMLElement>(".form")?.click();
  await page.pass(1000);
  callJSResult("$A,2;");
  expect([values, page.sent]).toEqual([[["1"]], ["$A"]]);
  expect(document.querySelector<HTMLElement>(".form")?.inert).toBe(false);
});

test("each Save is told once, also when its page was left, and failures stay with their own", async () => {
  const results: boolean[] = [];
  const page = await openDevicePage(pageWith({ save: () => ["$A,1", "$B,1"], onStatus: (ok) => results.push(ok) }), {
    delay: 3000,
  });
  page.vehicle.change("$A", { set: () => false });
  page.vehicle.change("$B", { set: () => true });
  talk.submit();
  await page.pass(1000);
  // The first Save, sent before this, still fails at 3000 ms. The second, sent at 1000, succeeds
  // at 4000, after the page is closed at 3500.
  page.vehicle.change("$A", { set: () => true });
  talk.submit();
  await page.pass(2500);
  expect(results).toEqual([false]);
  page.close();
  expect(toast()).not.toBe("Setup succeeded");
  await page.pass(1000);
  // `onStatus` of a closed page isn't called, but the user still gets the toast.
  expect([results, toast()]).toEqual([[false], "Setup succeeded"]);
});

test("what was told as failed is told once more only if the recorder has taken it after all", async () => {
  const results: boolean[] = [];
  const page = await openDevicePage(pageWith({ save: () => ["$A,1"], onStatus: (ok) => results.push(ok) }), {
    delay: 100_000,
  });
  async function saveUntil(ms: number, ...result: Parameters<typeof callJSResult_Status>) {
    talk.submit();
    await page.pass(ms);
    // The vehicle's own results would take 100 s, so this one comes first, after the page has told
    // a failure by itself. A further failure adds nothing; a success is told, which gives false
    // and then true.
    callJSResult_Status(...result);
    return results.splice(0);
  }
  expect(await saveUntil(12_000, "Fail")).toEqual([false]);
  expect(await saveUntil(12_000, "Fail", LOST)).toEqual([false]);
  expect(await saveUntil(17_000, "Fail", LOST)).toEqual([false]); // it had waited for the recorder to be known
  await page.pass(0);
  expect(toast()).not.toContain("hotspot");
  expect(await saveUntil(12_000, "Success")).toEqual([false, true]);
});

test("a text that the recorder's Wi-Fi can't carry fails alone, not a Save that still waits", async () => {
  const results: boolean[] = [];
  let command = "$A,1";
  const page = await openDevicePage(pageWith({ save: () => [command], onStatus: (ok) => results.push(ok) }), {
    delay: 3000,
  });
  page.vehicle.change("$A", { set: () => true });
  talk.submit();
  // `save` reads `command` at each Save. The Thai text can't go over the Wi-Fi, so the second Save
  // fails before anything is sent, while the first still gets its result at 3000 ms.
  command = "$A,สวัสดี";
  talk.submit();
  expect([results, page.sent.at(-1)]).toEqual([[false], "$A,1"]);
  await page.pass(3000);
  expect(results).toEqual([false, true]);
});
