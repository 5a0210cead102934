import { beforeEach, expect, test, vi } from "vitest";
import { Ledger } from "./ledger.ts";

let ledger: Ledger<string>;
beforeEach(() => {
  vi.useFakeTimers();
  ledger = new Ledger();
});

test.each([
  ["to the oldest question of its name", ["$A first", "$A,2 first", "$B second"], "$A,1;", ["first"]],
  ["to nobody where it may be another one's", ["$A,1 first", "$A,2 second"], "$A,name;", []],
  ["to the question whose fields it repeats", ["$A,1 first", "$A,12 second"], "$A,12,5;", ["second"]],
  ["to the question whose names it has", ['$A,1,{"a":""} first', '$A,1,{"b":""} second'], '$A,1,{"b":2};', ["second"]],
  [
    "to the question whose command it leaves out",
    ["$ALGPARAMGET,BSD2,{} first", "$ALGPARAMGET,BSD1,{} second"],
    "$BSD1,{};",
    ["second"],
  ],
  [
    "to nobody where its first field is a switch and no number",
    ["$ONEWIRETEMPERAGET,2 first", "$ONEWIRETEMPERAGET,1 second"],
    "$ONEWIRETEMPERAGET,1,28FF07B2A1170455;",
    [],
  ],
  ["to the first who has asked the very same", ["$A first", "$B second", "$A, third"], "$A,1;", ["first"]],
  ["as a report to everyone", ["$B first", "$IOSTATE,1 first"], "$IOSTATE,5;", undefined],
])("a reply goes %s", (_, questions, reply, askers) => {
  for (const question of questions) ledger.query(...(question.split(" ") as [string, string]));
  expect(ledger.reply(reply)).toEqual(askers);
});

test.each([
  ["whoever reads the very same, and his own for nobody", { reads: true }, [[], ["shown"], [], ["shown"], undefined]],
  ["nobody, where more may hang on it", {}, [[], [], ["shown"], ["shown"], undefined]],
])("an answer to someone who has gone is for %s", (_, kind, askers) => {
  for (const text of ["$A,1", "$B"]) ledger.query(text, "left", kind);
  ledger.leave("left");
  for (const text of ["$B", "$A,2"]) ledger.query(text, "shown", kind);
  expect(["$A,1;", "$B,5;", "$B,5;", "$A,2;", "$B,6;"].map((reply) => ledger.reply(reply))).toEqual(askers);
});

test("nor does it come before what the next one has asked earlier: that would pass for left out", () => {
  ledger.query("$LIST", "left", { reads: true });
  ledger.leave("left");
  for (const text of ["$SENSOR,1", "$LIST"]) ledger.query(text, "shown", { reads: true });
  expect(["$LIST;", "$SENSOR,name;", "$LIST;"].map((reply) => ledger.reply(reply))).toEqual([[], ["shown"], ["shown"]]);
});

test("an answer that was passed over may still come: until then nobody gets another one's, and who waits asks again", () => {
  ledger.query("$SENSOR,1", "left");
  ledger.leave("left");
  ledger.query("$LIST", "list");
  ledger.reply("$LIST;");
  const isOpen = ledger.query("$SENSOR,2", "shown");
  vi.advanceTimersByTime(3900);
  expect([ledger.reply("$SENSOR,name;"), ledger.reply("$SENSOR,late;"), isOpen()]).toEqual([[], [], true]);
  ledger.query("$SENSOR,2", "shown", { isRepeat: true });
  expect(ledger.reply("$SENSOR,name;")).toEqual(["shown"]);
});

test("a question that was left out takes no answer from a later one", () => {
  ledger.query("$SENSOR,1", "left");
  ledger.leave("left");
  ledger.query("$LIST", "list");
  ledger.reply("$LIST;");
  vi.advanceTimersByTime(4000);
  ledger.query("$SENSOR,2", "shown");
  expect(ledger.reply("$SENSOR,name;")).toEqual(["shown"]);
  expect(ledger.reply("$SENSOR,late;")).toEqual([]);
  ledger.query("$SENSOR,3", "left");
  vi.advanceTimersByTime(15_000);
  ledger.query("$SENSOR,4", "shown");
  expect(ledger.reply("$SENSOR,name;")).toEqual(["shown"]);
});

test("an answer that may be another one's goes to nobody, also where both askers have gone", () => {
  for (const text of ["$SENSOR,1", "$SENSOR,2"]) ledger.query(text, "left");
  ledger.leave("left");
  ledger.query("$SENSOR,1", "shown");
  expect([1, 2, 3].map(() => ledger.reply("$SENSOR,name;"))).toEqual([[], [], ["shown"]]);
});

test("after an answer that may be another one's, the question stays open until its asker leaves", () => {
  const isOpen = ledger.query("$SENSOR,1", "shown", { reads: true });
  ledger.query("$SENSOR,2", "other");
  expect([ledger.reply("$SENSOR,name;"), isOpen()]).toEqual([[], true]);
  expect(ledger.unanswered()).toEqual([["shown", "$SENSOR,1"]]);
  ledger.leave("shown");
  expect(isOpen()).toBe(false);
});

test("an answer is rather for a question that no later one has overtaken, so no doubt is left for the next", () => {
  for (const text of ["$SENSOR,1", "$LIST"]) ledger.query(text, "shown");
  ledger.reply("$LIST;");
  ledger.query("$SENSOR,1", "shown");
  ledger.reply("$SENSOR,name;");
  vi.advanceTimersByTime(4000);
  ledger.query("$SENSOR,2", "other");
  expect(ledger.reply("$SENSOR,name;")).toEqual(["other"]);
});

test("a question that was asked twice takes two answers, the second for nobody, whatever was asked since", () => {
  ledger.query("$RATE,720", "shown");
  ledger.query("$RATE,720", "shown", { isRepeat: true });
  expect(ledger.reply("$RATE,2048;")).toEqual(["shown"]);
  const isOpen = ledger.query("$RATE,1080", "shown");
  expect([ledger.reply("$RATE,2048;"), isOpen()]).toEqual([[], true]);
  ledger.query("$RATE,1080", "shown", { isRepeat: true });
  expect(ledger.reply("$RATE,3072;")).toEqual(["shown"]);
});

test("after a change nobody hears what a question from before brings", () => {
  const read = (isRepeat = false) => ledger.query("$A", "shown", { reads: true, isRepeat });
  for (const change of [() => ledger.set("$A,new", "shown"), () => ledger.query("$FORMAT", "shown")]) {
    read();
    read(true);
    ledger.reply("$A,old;");
    change();
    read();
    expect(["$A,old;", "$A,new;", "$A;"].map((reply) => ledger.reply(reply))).toEqual([[], ["shown"], undefined]);
  }
});

test("a repeat that was answered ends the question that was left out, also when its answer comes late", () => {
  const isOpen = ledger.query("$A", "shown");
  ledger.query("$B", "shown");
  ledger.reply("$B;");
  vi.advanceTimersByTime(5000);
  ledger.query("$A", "shown", { isRepeat: true });
  expect([ledger.reply("$A;"), isOpen(), ledger.reply("$A;")]).toEqual([["shown"], false, []]);
});

test("results come in order, and what is owed ends with the connection", () => {
  ledger.set("$REBOOT", "first"); // has no result
  vi.advanceTimersByTime(15_000);
  for (const asker of ["second", "left", "third"]) ledger.set("$A,1", asker);
  expect(ledger.result()?.asker).toBe("second");
  ledger.leave("left");
  ledger.query("$A", "third");
  expect(ledger.end()).toEqual(["third"]);
  expect([ledger.result(), ledger.reply("$A;")]).toEqual([undefined, undefined]);
  ledger.set("$REBOOT", "first");
  vi.advanceTimersByTime(15_000);
  expect(ledger.end()).toEqual([]);
});
