// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { getLocale, setLocale } from "./locale.ts";
import { store } from "./store.ts";

test("values stay until the store is cleared, the language stays longer", async () => {
  vi.spyOn(location, "reload").mockReturnValue();
  setLocale("ru");
  store.set("appType", "1");
  store.set("companyID", "7");
  store.remove("companyID");
  await store.secret.set("login", "пароль&=#%");
  await store.secret.set("other", "");
  expect([store.get("appType"), store.get("companyID")]).toEqual(["1", ""]);
  // The method is passed bare, so it must work without `this`. A stored empty text and an absent
  // name read the same.
  expect(await Promise.all(["login", "other", "none"].map(store.secret.get))).toEqual(["пароль&=#%", "", ""]);
  await store.clear();
  expect([store.get("appType"), await store.secret.get("login"), getLocale()]).toEqual(["", "", "ru"]);
});

test("credentials are kept encrypted, with a key that can't be read", async () => {
  await store.secret.set("login", "secret");
  // Without a version this opens the database as it is; the write above has made sure that its
  // tables exist.
  const request = indexedDB.open("credentials");
  await new Promise((resolve) => {
    request.onsuccess = resolve;
  });
  const read = (table: string) =>
    new Promise((resolve) => {
      const all = request.result.transaction(table).objectStore(table).getAll();
      // The test before has cleared the secrets, so the first record is the login.
      all.onsuccess = () => resolve(all.result[0]);
    });
  const { data } = (await read("secrets")) as { data: ArrayBuffer };
  // Latin-1 gives a character for every byte, so plain text among the bytes would show up.
  expect(new TextDecoder("latin1").decode(data)).not.toContain("secret");
  await expect(crypto.subtle.exportKey("raw", (await read("keys")) as CryptoKey)).rejects.toThrow();
});

test("a full store tells its caller, a blocked one reads as empty", () => {
  // Gives a function that throws when called, so building the stub itself doesn't fail.
  const fail = (name: string) => () => {
    throw new DOMException("no access", name);
  };
  vi.stubGlobal("localStorage", { setItem: fail("QuotaExceededError"), getItem: fail("SecurityError") });
  // A lost write must be noticed by the caller, whereas a failed read counts as an absent key.
  expect(() => store.set("a", "b")).toThrow("no access");
  expect(store.get("a")).toBe("");
});
