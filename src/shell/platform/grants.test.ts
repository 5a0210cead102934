/*
 * Feeds one user record per case to grantsOf and compares the text of function ids and the table
 * rows. Rows are shortened for this: 00+ is a checked row, 00- an unchecked one.
 */
import { expect, test } from "vitest";
import { grantsOf } from "./grants.ts";

/**
 * For this type permitListOf drops 09 and 010 from the home rows, so the last case has both in its
 * text but no home row.
 */
const PLATFORM = 3;
const app = (...checkedPermit: { permitId: number; checked: boolean }[]) => ({ app: { checkedPermit } });
const off = (permitId: number) => ({ permitId, checked: false });

test.each([
  ["what the platform permits", { permissionIds: [30002, 30005] }, "00,02", ["00+"], ["02+"]],
  ["a function switched off", { permissionIds: [30002, 30005], style: app(off(30005)) }, "00,false", ["00+"], ["02-"]],
  ["all switched off", { permissionIds: [30002], style: app(off(30002)) }, "false", ["00-"], []],
  ["a user without permits", { permissionIds: [] }, "false", [], []],
  ["a record without permits", {}, "false", [], []],
  ["no record: only what needs no permit", undefined, "09,010", [], []],
])("%s", (_, user, permitInfo, common, home) => {
  const grants = grantsOf(user, PLATFORM);
  const rows = (list: { funcId: string; checked: boolean }[]) =>
    list.map(({ funcId, checked }) => funcId + (checked ? "+" : "-"));
  expect(grants.permitInfo).toBe(permitInfo);
  expect(rows(grants.permitList.commonFuncs)).toEqual(common);
  expect(rows(grants.permitList.homeFuncs)).toEqual(home);
  expect(grants.permitList.matanceFuncs).toEqual([]);
});
