import { expect, test } from "vitest";
import { getWifiASC, getWifiASCFormat } from "./wifiText.ts";

test("names of networks travel as three digits a character", () => {
  expect(getWifiASCFormat("AB é~")).toBe("065066032233126");
  expect(getWifiASC("065066032233126")).toBe("AB é~");
  expect(getWifiASCFormat("中")).toBe("013");
  expect([undefined, "06", "0650", "xyz065"].map(getWifiASC)).toEqual(["", "", "A\0", "\0A"]);
});
