/*
 * Checks how version numbers are cut out of package names and compared, and how the update check
 * builds on that. The table tests feed the pure version functions directly. The later ones set
 * `respond` or `statusCode` on a fake phone, which stands in for the network, and then read its
 * recorded requests and browser calls. Each of those tests gets a new fake phone, so no reply or
 * call carries over.
 */
import { beforeEach, describe, expect, test } from "vitest";
import { useFakePhone } from "../../../../test/fakePhone.ts";
import { fetchVersionInfo, findUpdate, updateDevice } from "./updateCheck.ts";
import { compareVersion, extractVersion, filterMaxVersionIndex } from "./version.ts";

// A number counts only directly after a letter or underscore and with at least one dot. In
// "Tool2_12 V1.0" neither 2 nor 12 is followed by a dot and digits, so 1.0 is found.
test.each([
  ["V5.7.8", "5.7.8"],
  ["app_5.11.2.apk", "5.11.2"],
  ["Tool2_12 V1.0", "1.0"],
  ["5.7.8", "未知版本"],
  ["V5", "未知版本"],
])("The version in %s is %s", (text, version) => {
  expect(extractVersion(text)).toBe(version);
});

// Parts are compared as numbers, so 10 beats 9. Absent or unreadable parts count as 0: "1.x.5" is
// read as 1.0.5.
test.each([
  ["1.2.10", "1.2.9", 1],
  ["1.2", "1.2.0", 0],
  ["1.2", "1.2.1", -1],
  ["1.x.5", "1.0.4", 1],
  ["1.2.1", "", 1],
  ["1.2.1", undefined, 1],
])("%s against %s gives %i", (first, second, result) => {
  expect(compareVersion(first, second)).toBe(result);
});

test("The first of the greatest versions wins", () => {
  // Indexes 2 and 3 tie, and a later equal version doesn't replace the earlier one.
  expect(filterMaxVersionIndex(["未知版本", "1.0.2", "1.0.10", "1.0.10"])).toBe(2);
  expect([filterMaxVersionIndex([]), filterMaxVersionIndex(["未知版本"])]).toEqual([-1, -1]);
});

describe("The update check", () => {
  const server = { ip: "10.0.0.1", port: "9336" };
  let phone: ReturnType<typeof useFakePhone>;
  beforeEach(() => {
    phone = useFakePhone();
  });

  test("offers the newest package when it is newer than the application", async () => {
    const android = [{ version: "app_V1.2.1.apk" }, { version: "app_V1.2.2.apk", download: "http://10.0.0.1/new.apk" }];
    phone.respond = () => ({ android, ios: [{ version: "V9.9" }] });
    expect(await findUpdate(server, "1.2.1")).toEqual({
      latestVerData: { version: "1.2.2", download: "http://10.0.0.1/new.apk" },
      versionList: [{ version: "1.2.1" }, { version: "1.2.2", download: "http://10.0.0.1/new.apk" }],
    });
    expect(phone.requests[0]).toMatchObject({ url: "http://10.0.0.1:9336/GetIOSANDAndroidVersion", timeout: 10_000 });
    // An equal version is no update.
    expect(await findUpdate(server, "1.2.2")).toBeNull();
  });

  test("ends quietly when the server has nothing that can be read", async () => {
    // `null` makes the lookup throw, which `findUpdate` catches. The other replies lead to an
    // index of -1 and so to no package.
    for (const reply of [{}, null, "down", { android: [{ version: "latest" }] }]) {
      phone.respond = () => reply;
      expect(await findUpdate(server, "1.2.1")).toBeNull();
    }
    phone.statusCode = 404;
    await expect(fetchVersionInfo("10.0.0.1", "1")).rejects.toThrow("接口返回格式异常");
    phone.respond = () => {
      throw { errMsg: "timeout" };
    };
    await expect(fetchVersionInfo("10.0.0.1", "1")).rejects.toThrow("接口请求失败：timeout");
    expect(await findUpdate(server, "1.2.1")).toBeNull();
  });

  test("opens only web addresses in the phone's browser", () => {
    // An absent address is ignored just like one with another scheme.
    for (const download of ["https://10.0.0.1/a.apk", "file:///etc/passwd", "intent://x", undefined]) {
      updateDevice({ version: "1", download });
    }
    expect(phone.zanthe.callsOf("openUrlInBrower")).toEqual([{ url: "https://10.0.0.1/a.apk" }]);
  });
});
