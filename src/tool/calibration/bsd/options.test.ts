/*
 * Checks both directions of the option form: a recorder's reply read into form fields, and the
 * edited form written back as a setting. The cases vary one shared reply. For the way back, `save`
 * first reads that reply, so that only the edit differs from what is stored.
 */
import { expect, test } from "vitest";
import { type Options, optionsSetting, readOptions, startOptions } from "./options.ts";

const reply = {
  fCameraHeight: 2207,
  fFirstWarnDistance: 1001,
  fSecondWarnDistance: 2011,
  fThirdWarnDistance: 3022,
  nBsdCameraType: 0,
  nBsdInstallDirection: 1,
  nBsdInstallOffset: 0,
  nCarDirectionInImage: 1,
  nAttachTurnRightLight: 1,
};

// The second distance is needed for both level2 and level3, so the last row empties both.
// Direction 5 matches no fisheye position, so position 2 stays from before.
test.each([
  [{}, { cameraHeight: "220.7", level1: "100.1", level2: "101", level3: "101.1", cameraPosition: 1 }],
  [{ nCarDirectionInImage: 3 }, { cameraPosition: 0 }],
  [{ nBsdCameraType: 1 }, { cameraType: 1, cameraPosition: 1 }],
  [{ nBsdCameraType: 1, nBsdInstallDirection: 5 }, { cameraPosition: 2 }],
  [{ nBsdCameraType: undefined }, { cameraType: 1, cameraPosition: 2, sensor: "3" }],
  [{ fSecondWarnDistance: undefined }, { level1: "100.1", level2: "", level3: "" }],
])("a reply with %o gives %o", (change, form) => {
  // These differ from `startOptions`, so a kept value can't be mistaken for a default.
  const before = { ...startOptions, cameraType: 1, cameraPosition: 2, sensor: "3" };
  expect(readOptions({ ...reply, ...change }, before)).toMatchObject(form);
});

function save(edit: Partial<Options>, change = {}) {
  const origin = { ...reply, ...change };
  const stored = readOptions(origin, startOptions);
  return optionsSetting("BSD1", { ...stored, ...edit }, stored, origin);
}

// The levels are added up again: 1500, then 1500 + 1010 = 2510, then 2510 + 1011 = 3521.
test("a change asks for new zones", () => {
  expect(save({ cameraPosition: 0, level1: "150" })).toBe(
    '$ALGPARAMSET,BSD1,{"SetAutoCreateWarnAreaPts":"","fCameraHeight":2207,"fFirstWarnDistance":1500,' +
      '"fSecondWarnDistance":2510,"fThirdWarnDistance":3521,"SetBsdInstallType":"","nBsdCameraType":0,' +
      '"nBsdInstallDirection":1,"nBsdInstallOffset":2,"nCarDirectionInImage":3,"SetAttachTurnRightLight":"",' +
      '"nAttachTurnRightLight":1}',
  );
});

const fisheye = { nBsdCameraType: 1, nBsdInstallOffset: 2, nCarDirectionInImage: 2 };

// A fisheye's levels don't shape its zones, so level3 may change to 1 without renewal: 1001 + 1010
// + 10 = 2021. Type 7 has no row in the table of positions, so the reply's own direction, offset
// and picture direction go back.
test.each([
  [{}, {}, {}],
  [{ rightAttach: false }, {}, { nAttachTurnRightLight: 0 }],
  [{ level3: "1" }, fisheye, { fThirdWarnDistance: 2021 }],
  [{}, { ...fisheye, fThirdWarnDistance: undefined }, {}],
  [{}, { nBsdCameraType: 7, nBsdInstallOffset: 9 }, {}],
])("the edit %o of a camera with %o keeps the zones", (edit, change, sent) => {
  const values = JSON.parse(save(edit, change)?.replace("$ALGPARAMSET,BSD1,", "") ?? "");
  expect(values).toEqual({ ...reply, ...change, ...sent, SetAttachTurnRightLight: "" });
});

test("what is no number isn't sent", () => {
  expect([save({ level2: "" }), save({}, { fCameraHeight: "x" })]).toEqual([null, null]);
});
