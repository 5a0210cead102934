/*
 * Checks how Wi-Fi records are read into plain values and written back as commands. Names and
 * passwords travel as three-digit codes, while addresses go as they are and must not hold a
 * separator. Fields that the tool doesn't edit have to survive the way there and back.
 */
import { expect, test } from "vitest";
import {
  hotspotSetting,
  readFoundNetworks,
  readHotspot,
  readWifiEntry,
  readWifiList,
  type WifiEntry,
  wifiSetting,
} from "./wifi.ts";

/**
 * The name "abc" as the recorder writes it: 097, 098 and 099.
 */
const abc = "097098099";

test("the list of networks", () => {
  // The codes "09" are no full group of three digits, so that name is read as empty.
  expect(readWifiList(["2", "1", "0", `1#${abc}#2`, "2#09#7"])).toEqual({
    enabled: true,
    authorization: "1",
    module: "0",
    entries: [
      { number: "1", name: "abc", state: "2" },
      { number: "2", name: "", state: "7" },
    ],
  });
  expect(readWifiList(["x", "1", "0"])).toMatchObject({ enabled: false, entries: [] });
});

const entries = ["0#1#1##1#a#b#c#1#d", `k#1#${abc}#${abc}#2#1.2.3.4#m#g#0#dns#more`, "9#0#####"];

test("an edited network goes back among the others", () => {
  const entry = { ...readWifiEntry(entries[1] ?? ""), name: " abc ", password: "", enabled: false };
  // All networks go back in one command, with "~" in place of "#". Only the second has changed:
  // its name is trimmed, its password empty and its switch 0.
  expect(wifiSetting(entries, 1, entry)).toEqual([
    `$WIFI,0~1~1~~1~a~b~c~1~d,k~0~${abc}~~2~1.2.3.4~m~g~0~dns~more,9~0~~~~~`,
  ]);
});

// A comma, "#" or "~" in an address would shift the fields behind it, so the whole setting is
// refused.
test.each<Partial<WifiEntry>>([{ ip: "1,2" }, { mask: "1#2" }, { dns: "a~b" }, { password: "пароль" }, { name: "密" }])(
  "%o can't be carried",
  (change) => {
    expect(wifiSetting(entries, 1, { ...readWifiEntry(entries[1] ?? ""), ...change })).toBeNull();
  },
);

test("a password that nobody has changed keeps its outer blanks", () => {
  // A blank, "a" and a blank: trimming these would change a password that the user never touched.
  // The newly typed " b " below does lose its blanks.
  const codes = "032097032";
  const entry = readWifiEntry(`0#1#${abc}#${codes}#1`);
  expect(wifiSetting([`0#1#${abc}#${codes}#1`], 0, entry)).toEqual([`$WIFI,0~1~${abc}~${codes}~1`]);
  const hotspot = readHotspot(["1", abc, codes, "g", "m", "d"]);
  expect(hotspotSetting(hotspot)).toEqual([`$WIFIAP,1,${abc},${codes},g,m,d`]);
  expect(hotspotSetting({ ...hotspot, password: " b " })).toEqual([`$WIFIAP,1,${abc},098,g,m,d`]);
});

test("networks that the recorder has found", () => {
  expect(readFoundNetworks([`${abc}058#1#0`, "065066067#2"])).toEqual([
    { name: "abc:", needsPassword: true },
    { name: "ABC", needsPassword: false },
  ]);
});

test("the hotspot", () => {
  // The seventh field has no meaning for the tool and must still go back at the end.
  const hotspot = readHotspot(["1", abc, "065066067", "192.168.161.1", "255.255.255.0", "8.8.8.8", "kept"]);
  expect(hotspot).toMatchObject({ enabled: true, name: "abc", password: "ABC" });
  expect(hotspotSetting({ ...hotspot, enabled: false, name: "abc " })).toEqual([
    `$WIFIAP,0,${abc},065066067,192.168.161.1,255.255.255.0,8.8.8.8,kept`,
  ]);
  expect(hotspotSetting({ ...hotspot, gateway: "1;2" })).toBeNull();
  expect(hotspotSetting({ ...hotspot, password: "密码" })).toBeNull();
});
