/*
 * Pins down how start queries are read: `parseStartQuery` for whole addresses, `decodeValue` for
 * single values and `readAnyCase` for the older way.
 */
import { expect, test } from "vitest";
import { decodeValue, parseStartQuery, readAnyCase } from "./startQuery.ts";

test.each([
  ["hash=CarInfo&la=en", { hash: "CarInfo", la: "en" }],
  [
    "param=CarInfo@$BUS@8#icon_home_4&appType=1&themeColor=#2979ff&haptic=1",
    {
      param: "CarInfo@$BUS@8#icon_home_4",
      appType: "1",
      themeColor: "#2979ff",
      haptic: "1",
    },
  ],
  ["username=%41&username=a=b&url=h:1?la=ru", { username: "a", url: "h:1" }],
  ["useMode=&env", { useMode: "", env: undefined }],
  ["", {}],
])("the start query %j", (query, expected) => {
  const { la, param, appType, themeColor, haptic, hash, username, url, useMode, env } = parseStartQuery(
    `http://h/?${query}`,
  );
  // `toEqual` passes over undefined, so a key that is absent and one without "=" count as the same
  // here.
  expect({ la, param, appType, themeColor, haptic, hash, username, url, useMode, env }).toEqual(expected);
});

test("an address without a query reads as empty for every key", () => {
  expect(parseStartQuery("http://h/tool.html#a")).toMatchObject({ hash: "", useMode: "", env: "" });
});

test("values are decoded where they can be", () => {
  expect(["%E5%BC%A0%20a%25", "50%", "#2979ff", "%232979ff"].map(decodeValue)).toEqual([
    "张 a%",
    "50%",
    "#2979ff",
    "#2979ff",
  ]);
});

test("the older reader takes keys in any case, and a password in Base64", () => {
  // `a` follows "?" rather than "&" and isn't found. `pass` is decoded twice after Base64:
  // "p%2525%23" becomes "p%25#", then "p%#". `PASS` finds the same value but gets it back still in
  // Base64.
  const address = `http://h/?a=1&Name=%E5%BC%A0%26&pass=${btoa("p%2525%23")}`;
  expect(["name", "PASS", "pass", "a"].map((key) => readAnyCase(address, key))).toEqual([
    "张%26",
    btoa("p%2525%23"),
    "p%#",
    undefined,
  ]);
});
