// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import type { Component } from "vue";
import { openDevicePage } from "../../../test/devicePage.ts";
import { callJSResult } from "../host/answers.ts";
import { router } from "../router.ts";
import { useCarStore } from "../stores.ts";
import DialUp from "./DialUp.vue";
import NetworkStatus from "./NetworkStatus.vue";
import RealTimeStatus from "./RealTimeStatus.vue";
import PlatformServer from "./servers/PlatformServer.vue";
import PlatformServers from "./servers/PlatformServers.vue";
import PlatformStatus from "./servers/PlatformStatus.vue";
import WifiEntry from "./wifi/WifiEntry.vue";
import WifiHotspot from "./wifi/WifiHotspot.vue";
import WifiList from "./wifi/WifiList.vue";

// The access point is the third value of the command, behind the switch and the number. The other
// values go back as they were read.
test("dial-up picks its command by the firmware, saves, and restores defaults", async () => {
  let page = await openDevicePage(DialUp, { start: { param: "3G4G@$DIAL@0" } });
  expect(page.sent).toEqual(["$WEB3VERSION", "$DIALV31"]);
  await page.type("Access point", "yard.apn");
  await page.tap("Save");
  expect(page.sent.at(-1)).toBe("$DIALV31,1,*99#,yard.apn,veldo,veldo-4711,1500");

  page.close();
  // This version counts as older than 31.01, so the page reads and writes by "$DIAL".
  page = await openDevicePage(DialUp, { commands: { $WEB3VERSION: "$WEB3VERSION,TVK3.1.0;" } });
  await page.tap("Default Settings");
  // The defaults have an empty user and password, which replace the stored ones, while the switch
  // 1 and the MTU 1500 stay.
  expect(page.sent.at(-1)).toBe("$DIAL,1,*99#,internet,,,1500");
  await page.pass(2000);
  // After the write the page asks for the record again, so the field shows what the recorder has
  // now.
  expect(page.sent.at(-1)).toBe("$DIAL");
  expect(page.row("Access point").querySelector("input")?.value).toBe("internet");
});

test("what the user has typed outlasts a lost link, and a reset reads anew even when it is refused", async () => {
  const page = await openDevicePage(DialUp);
  await page.type("Access point", "yard.apn");
  // The shell asks for the version when the link is back.
  callJSResult("$WEB3VERSION,TVK3.1.4;");
  // The repeated version reply must not start a new reading that overwrites the typed text.
  await page.pass(1000);
  expect(page.row("Access point").querySelector("input")?.value).toBe("yard.apn");
  // The vehicle refuses the reset from here on. The page must ask for the values all the same,
  // since it can't know what the recorder holds now.
  page.vehicle.change("$DIALFACTORYRESET", { set: () => false });
  await page.tap("Factory settings");
  await page.pass(1100);
  expect(page.sent.slice(-2)).toEqual(["$DIALFACTORYRESET", "$DIALV31,"]);
});

test("values are written by the command that has read them, also when the version comes later", async () => {
  // The version query stays without an answer, and the long first wait lets the page go on without
  // it.
  const page = await openDevicePage(DialUp, { commands: { $WEB3VERSION: { query: () => null } }, firstWait: 11_000 });
  await page.tap("Query");
  await page.pass(1000);
  // The version that comes now would call for "$DIALV31". The values on the page were read by
  // "$DIAL", though, and must go back by the same command.
  page.vehicle.change("$WEB3VERSION", "$WEB3VERSION,TVK3.1.4;");
  await page.pass(5000);
  await page.tap("Save");
  expect(page.sent.slice(-2)).toEqual(["$WEB3VERSION", "$DIAL,1,*99#,iot.carrier,veldo,veldo-4711,1500"]);
});

test("values that nobody can tell apart are neither shown nor saved, but the defaults still take their place", async () => {
  // Split at "*", 1**99#*net*me*a*b*1400 makes eight pieces where six belong. The two surplus ones
  // would make the number "*99#*net", which is no dial code, so only the switch 1 and the MTU 1400
  // are known.
  const commands = { $WEB3VERSION: "$WEB3VERSION,TVK3.1.0;", "dial-up": "dial-up,1,*99#,net,me,a*b,1400;" };
  const page = await openDevicePage(DialUp, { commands });
  expect(document.querySelector(".van-empty")?.textContent).toContain("Query failed");
  await page.tap("Save");
  // The last thing sent is still the query: dialUpSetting gives null for an unclear record, and
  // nothing is written.
  expect(page.sent.at(-1)).toBe("$DIAL");
  await page.tap("Default Settings");
  await page.pass(2000);
  // The defaults can be told apart, so they fill the four unknown values. The MTU 1400 is the one
  // from the unclear record.
  expect(page.sent.slice(-2)).toEqual(["$DIAL,1,*99#,internet,,,1400", "$DIAL"]);
  expect(page.row("Access point").querySelector("input")?.value).toBe("internet");
});

test("nobody can restore values while the record is on its way, nor change or save the old ones before the new come", async () => {
  // Replies take 3000 ms here, so both buttons are tapped while the record is still on its way.
  const page = await openDevicePage(DialUp, { delay: 3000, firstWait: 4000 });
  await page.tap("Factory settings");
  await page.tap("Default Settings");
  await page.pass(8000);
  // Neither tap has sent anything, not even later when the record had come.
  expect(page.sent).toEqual(["$WEB3VERSION", "$DIALV31"]);

  await page.type("Access point", "yard.apn");
  // The typed access point is given up with the reset. Saving it before the new record arrives
  // would write old values over the restored ones.
  await page.tap("Factory settings");
  await page.pass(3500);
  await page.tap("Save");
  // Save was tapped 3.5 seconds after the reset, yet no setting follows the new query.
  expect(page.sent.slice(2)).toEqual(["$DIALFACTORYRESET", "$DIALV31,"]);
  await page.pass(1000);
  expect(page.row("Access point").querySelector("input")?.value).toBe("internet");
});

test("network status and real-time status show the recorder's state", async () => {
  let page = await openDevicePage(NetworkStatus);
  expect(page.row("3G/4G signal").textContent).toContain("Strong");
  page.close();
  page = await openDevicePage(RealTimeStatus);
  expect(page.row("Name: Network Status").textContent).toContain("Status: 4G");
  expect(page.row("Name: Positioning status").textContent).toContain("Status: Locked");
});

// Server 1 has the mark "1" in its eighth field. Server 2 has no such field, and server 3 has it
// as "0". The tool's port 6337 leads to the recorder's port 8339, so servers 2 and 3 both point to
// the user's own platform.
test("a server is locked by its own mark, or because the user works through it", async () => {
  const commands = {
    $JTNUM: "$JTNUM,3;",
    $JTSVR: "$JTSVR,locked.example,6339,1,1,1,0,0,1;",
    $JTSVR2: "$JTSVR2,10.40.2.17,8339,1,1,0,0,0;",
    $JTSVR3: "$JTSVR3,10.40.2.17,8339,1,1,0,0,0,0;",
  };
  // Opens the list for one app type, taps all three servers and returns the commands of those that
  // led to the editor. The spy on the router is shared between calls, so its earlier calls are
  // cleared first.
  const opened = async (appType: string) => {
    const page = await openDevicePage(PlatformServers, { start: { url: "10.40.2.17:6337" }, commands });
    useCarStore().setAppType(appType);
    await page.pass(500);
    const push = vi.spyOn(router, "push").mockClear();
    for (const label of ["Server 1", "Server 2", "Server 3"]) page.row(label).click();
    page.close();
    // A tapped server travels as JSON in the query, with its command as the first entry of the
    // item.
    return push.mock.calls.map(([to]) => JSON.parse((to as { query: { item: string } }).query.item)[0]);
  };
  // With app type "3" the server without a mark is locked because the user works through it. An
  // explicit "0" keeps server 3 open, though its address and port are the same.
  expect(await opened("3")).toEqual(["$JTSVR3"]);
  expect(await opened("1")).toEqual(["$JTSVR2", "$JTSVR3"]);
});

/**
 * The record as the list hands it over. Address and port differ from what the vehicle answers, so
 * a test can tell which of the two the editor uses.
 */
const handed = { item: ["$JTSVR2", "old.example", "1", "0", "0", "0", "0", "0"], index: 1, state: "0" };

test("the server editor offers what the recorder supports and writes codes back as they came", async () => {
  const page = await openDevicePage(PlatformServer, { handed });
  expect(page.text()).toContain("Server 2");
  expect(page.row("Protocol type").textContent).toContain("JT808-2013");
  // The recorder's code 54 belongs to the tenth position of the list, so the code must not be
  // taken for an index.
  expect(page.row("Platform type").textContent).toContain("gps51");
  await page.type("Port", "83a40");
  await page.tap("Save");
  // The address comes from the recorder's reply and not from the handed record, the letter typed
  // into the port is dropped, and the platform type goes back as 54, not as its position 9.
  expect(page.sent.at(-1)).toBe("$JTSVR2,10.40.2.17,8340,0,1,0,54,1,0");

  await page.pass(1000);
  await page.type("IP/domain name", "服务器");
  await page.tap("Save");
  // The Chinese address is not sent. One second later its field is empty, the same delay that
  // useNoChinese keeps.
  expect(page.sent.at(-1)).toBe("$JTSVR2,10.40.2.17,8340,0,1,0,54,1,0");
  await page.pass(1000);
  expect(page.row("IP/domain name").querySelector("input")?.value).toBe("");
});

test("platform status names the protocols of the firmware", async () => {
  const page = await openDevicePage(PlatformStatus);
  await page.pass(100);
  // The version comes first, because the protocol names depend on it. The states come last, after
  // the count and the two servers that it announces.
  expect(page.sent).toEqual(["$WEB3VERSION", "$JTNUM", "$JTSVR", "$JTSVR2", "$NETSTATE"]);
  expect(page.row("Protocol type").textContent).toContain("JT808-2019");
});

test("the Wi-Fi list switches the module and leads to its networks, but not past an unsaved switch", async () => {
  const push = vi.spyOn(router, "push");
  const page = await openDevicePage(WifiList);
  expect(page.text()).toContain("Depot North");
  // The switch is changed but not saved, so the tap on a network below has to ask first.
  page.row("Enable").click();
  push.mockClear();
  page.row("S/N 2").click();
  await page.pass(500);
  expect(page.text()).toContain("haven't been saved");
  await page.tap("Cancel");
  // Cancel keeps the user on the page with the switch still unsaved; only after Save does the same
  // tap open the network.
  expect(push).not.toHaveBeenCalled();
  await page.tap("Save");
  expect(page.sent.at(-1)).toBe("$WIFILIST,0");
  page.row("S/N 2").click();
  await page.pass(0);
  expect(push).toHaveBeenLastCalledWith({ path: "/SettingsIP", query: { item: expect.stringMatching(/^\["2",/) } });
});

test("a found network takes the place of a name that was refused", async () => {
  // The handed item holds nothing but the number of the network; its values come from the
  // recorder.
  const page = await openDevicePage(WifiEntry, { handed: { item: ["2"] } });
  expect(page.row("IP address").querySelector("input")?.value).toBe("192.168.20.31");
  // This name is refused for its Chinese signs. Choosing a found network must clear that error
  // too, or Save would stay blocked.
  await page.type("WIFI name", "车队");
  await page.tap("Search");
  await page.pass(1500);
  const found = [...document.querySelectorAll<HTMLElement>(".van-cell")].find((cell) =>
    cell.textContent?.includes("Guest: Canteen"),
  );
  found?.click();
  await page.tap("Save");
  // Names travel as three digits for each character: "Guest: Canteen" begins with 071 for "G" and
  // 117 for "u".
  expect(page.vehicle.query("$WIFILIST")).toContain("2#071117101115116058032067097110116101101110#3");
});

test("the hotspot keeps its password when another field is changed", async () => {
  const page = await openDevicePage(WifiHotspot);
  await page.type("DNS Server", "1.1.1.1");
  await page.tap("Save");
  // The password codes stand for 12345678. They must go back although only the DNS server was
  // typed.
  expect(page.sent.at(-1)).toMatch(/^\$WIFIAP,1,\d+,049050051052053054055056,192.168.161.1,255.255.255.0,1.1.1.1$/);
});

test("a network's name and password may hold the separators of commands; a letter that can't be carried is named", async () => {
  const page = await openDevicePage(WifiHotspot);
  await page.type("ESSID", "A,B");
  await page.type("Password", "1;2,3;4,5");
  expect(document.querySelector("[role=alert]")).toBeNull();
  await page.tap("Save");
  // As codes the separators do no harm: "A,B" becomes 065, 044 and 066, and a semicolon becomes
  // 059, so neither can cut the command short.
  expect(page.sent.at(-1)).toContain("$WIFIAP,1,065044066,049059050044051059052044053,");
  await page.type("Password", "a 🚚, the driver’s");
  // Only the lorry is named. The comma, the blanks and the curly apostrophe in the same text are
  // accepted.
  expect(document.querySelector("[role=alert]")?.textContent).toBe("Leave out 🚚");
});

// The last column lists what a page sends before the half second is over. Only the server editor
// has such early queries.
test.each<[string, Component, object, string[]]>([
  ["the network status", NetworkStatus, {}, []],
  ["the server list", PlatformServers, {}, []],
  ["the platform status", PlatformStatus, {}, []],
  ["the Wi-Fi list", WifiList, {}, []],
  ["the server editor", PlatformServer, handed, ["$JTSVR2", "$NETSTATE"]],
])("%s gives the recorder half a second", async (_, component, handed, early) => {
  // A query is posted 100 ms after it was asked.
  const page = await openDevicePage(component, { handed, firstWait: 599 });
  // A page that asks after 500 ms has its query posted at 600 ms. At 599 ms only the early queries
  // may be out, and one millisecond later exactly one more follows.
  expect(page.sent).toEqual(early);
  await page.pass(1);
  expect(page.sent).toHaveLength(early.length + 1);
});

// Each reply arrives but can't be used: too few fields for dial-up, no network with the number 2,
// and an empty list. The page must end its skeleton, say so, and still offer the named control.
test.each<[string, Component, string, string]>([
  ["$DIALV31", DialUp, "$DIALV31,short;", "Factory settings"],
  ["$WIFI", WifiEntry, "$WIFI,0#1;", "Save"],
  ["$WIFILIST", WifiList, "$WIFILIST;", "WIFI AP"],
])("a reply to %s that is of no use ends the wait", async (command, component, reply, control) => {
  const page = await openDevicePage(component, { handed: { item: ["2"] }, commands: { [command]: reply } });
  expect(document.querySelector(".van-skeleton")).toBeNull();
  expect(document.querySelector(".van-empty")?.textContent).toContain("Query failed");
  expect(page.text()).toContain(control);
});

test("the server list asks four times and gives up until Query; the platform status, which has no Query, asks twice", async () => {
  let page = await openDevicePage(PlatformServers, { commands: { $JTNUM: { set: () => false } } });
  await page.pass(7600);
  // The count is never answered, so no server record is asked for: all four messages are the same
  // query.
  expect(page.sent).toEqual(Array(4).fill("$JTNUM"));
  expect(page.text()).toContain("Setup failed");
  // The recorder answers from now on, but the page has stopped asking, and only Query starts it
  // again.
  page.vehicle.change("$JTNUM", "$JTNUM,1;");
  await page.tap("Query");
  await page.pass(1000);
  expect(page.text()).toContain("Server 1");
  page.close();
  page = await openDevicePage(PlatformStatus, { commands: { $WEB3VERSION: { set: () => false } } });
  await page.pass(20_000);
  // Without a version the status page doesn't go on to the count, and after the second try it
  // stays silent.
  expect(page.sent).toEqual(["$WEB3VERSION", "$WEB3VERSION"]);
});

test("the editor shows and saves the record that it was handed while the recorder is silent", async () => {
  // The vehicle accepts a setting for this server but doesn't answer the query, so the handed
  // record is all that the editor has.
  const page = await openDevicePage(PlatformServer, { handed, commands: { $JTSVR2: { set: () => true } } });
  await page.tap("Save");
  expect(page.sent.at(-1)).toBe("$JTSVR2,old.example,1,0,0,0,0,0");
  const ids = ["component-tabHeaders", "cell-enable", "lang-enable", "input-port", "btn-areaType", "lang-deviceState"];
  // Collects the ids that are missing from the page, so a failure names them.
  expect(ids.filter((id) => !document.getElementById(`src-views-ServeInfo-${id}`))).toEqual([]);
});
