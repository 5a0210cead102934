import { expect, test } from "vitest";
import { loginServer, platformAddresses } from "./address.ts";
import { getNowCarAllTree } from "./tree.ts";

test.each([
  [{ groupType: 1, text: "North", onlineDevicesNum: 3, TotalDevicesNum: 10 }, "North [3/10]|1", true],
  [{ text: "Empty" }, "Empty [0/0]|0", undefined],
  [{ groupType: 2, text: "A1", deviceState: 0, DeviceAccState: 1 }, "A1 @0", true],
  [{ groupType: 2, text: "A1", deviceState: 1, DeviceAccState: 1, DeviceInAlarm: 1 }, "A1 @1@1@1@0", true],
  [{ groupType: 2, text: "A1" }, "A1 @0@0@0@0", true],
] as const)("labels %o", (node, name, hasChildren) => {
  const [labelled] = getNowCarAllTree([{ id: 7, ...node }]);
  expect(labelled).toMatchObject({ nodeKey: 7, name, extra: { deviceState: labelled?.deviceState } });
  expect(labelled?.hasChildren).toBe(hasChildren);
  expect(labelled?.children).toEqual(hasChildren && []);
});

test.each([
  ["10.0.0.1", "8365", "https://10.0.0.1", "10.0.0.1:8365", "10.0.0.1:8335", "wss://10.0.0.1:8365/ws"],
  ["10.0.0.1", "10211", "https://10.0.0.1", "10.0.0.1:10211", "10.0.0.1:1335", "wss://10.0.0.1:10211/ws"],
  ["10.0.0.1", "7050", "http://10.0.0.1", "10.0.0.1:7050", "10.0.0.1:7335", "ws://10.0.0.1:7050/ws"],
  ["https://fleet", "7050", "https://fleet", "fleet:7050", "fleet:7335", "ws://fleet:7050/ws"],
])("the addresses of %s, port %s", (ip, port, withScheme, loginIp, videoIP, socketUrl) => {
  const server = loginServer({ ip, port });
  expect(server).toEqual({ ip: withScheme, port });
  expect(platformAddresses(server)).toEqual({ loginIp, videoIP, socketUrl });
});
