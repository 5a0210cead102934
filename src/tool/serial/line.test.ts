/*
 * Checks, with the English texts set, that port functions and parities are found under their
 * codes.
 */
import { expect, test } from "vitest";
import { setLanguage } from "../texts.ts";
import { columnComInfo, filterABtn } from "./line.ts";

test("functions and parities of a port are named by their codes", async () => {
  // Codes 99 and 100 are the last of columnCom and the first of newColumnCom; a text list of
  // another length would shift each later name.
  await setLanguage("en");
  expect([columnComInfo()[99], columnComInfo()[100]]).toEqual([
    "Hangzhou Wangsuo OBD",
    "Xi'an Huoda External Bluetooth",
  ]);
  // "0" and "2" are positions, which portParity turns into "78" and "69". "N" is neither position
  // nor code and gets an empty name.
  expect(["78", "0", "79", "2", "N"].map(filterABtn)).toEqual([
    "No check",
    "No check",
    "Odd parity check",
    "Even parity check",
    "",
  ]);
});
