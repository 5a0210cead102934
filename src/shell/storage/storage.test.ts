/*
 * Checks that both key sets write JSON texts, with and without the prefix, and that failures come
 * back as plain return values instead of exceptions.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { plainKeys, session } from "./storage.ts";

let phone: ReturnType<typeof useFakePhone>;
beforeEach(() => {
  phone = useFakePhone();
});

test("Values are JSON texts under a prefix; other keys stand bare", () => {
  expect(session.set("appType", "1")).toBe(true);
  plainKeys.set("collectInfo", [{ id: 1 }]);
  expect(Object.fromEntries(phone.stored)).toEqual({ storage_appType: '"1"', collectInfo: '[{"id":1}]' });
  expect([session.get("appType"), session.read("appType"), session.get("never"), session.read("never")]).toEqual([
    '"1"',
    "1",
    "",
    null,
  ]);
  session.remove("appType");
  expect(session.get("appType")).toBe("");
});

test("Storage that is full, broken or refused stops nobody", () => {
  phone.stored.set("storage_searchList", "[1,");
  expect(session.read("searchList")).toBeNull();
  phone.storageFull = true;
  expect(session.set("searchList", [])).toBe(false);
  // With reading itself failing, get gives false, which differs from the empty text of a key never
  // written; read turns both into null.
  vi.spyOn(phone.stored, "get").mockImplementation(() => {
    throw new Error("refused");
  });
  expect([session.get("searchList"), session.read("searchList")]).toEqual([false, null]);
});
