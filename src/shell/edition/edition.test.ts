/*
 * Checks the two steps that make up an edition: deriving its settings from a record or the build's
 * constants, and laying the row of one edition number over a look.
 */
import { expect, test } from "vitest";
import { version } from "../../../package.json";
import { deriveEdition } from "./edition.ts";
import { type EditionLook, getCustomerInfo } from "./look.ts";
import { appCustomConfig } from "./record.ts";

test("An edition record decides where it is in use", () => {
  // Each case changes a few fields of the real record, so the values expected besides them, such
  // as version "1.0.0", come from that record.
  const edition = (changes: object) => deriveEdition(true, { ...appCustomConfig, ...changes });
  expect(edition({ customType: 1 })).toMatchObject({
    appType: 1,
    openSlider: 2,
    launchVersion: 0,
    appVersion: "1.0.0",
  });
  expect(edition({ customType: 2, release: 1 })).toMatchObject({ appType: 1, openSlider: 1, launchVersion: 2 });
  // Neither number is known, so both fall to the last resort: the platform type 3 and the launch
  // platform 3.
  expect(edition({ customType: 3, release: 9 })).toMatchObject({ appType: 3, openSlider: 1, launchVersion: 3 });
  expect(edition({ ipInfo: "10.0.0.1", port: "8337" }).customOption.account).toEqual({
    homeTitle: "ZantheVMS",
    operateTitle: "ZantheVMS",
    ip: "10.0.0.1",
    port: "8337",
  });
  // With the switch off the record does not count, and the constants of the build show through.
  expect(deriveEdition(false, appCustomConfig)).toMatchObject({
    appType: 1,
    openSlider: 2,
    launchVersion: 0,
    permissionSwitch: true,
    versionType: 11,
    updateOpen: false,
  });
});

test("Each edition lays its own row over the look", () => {
  const look = { logo: "base", versionNum: "5.11.2", account: { ip: "10.0.0.1" } } as EditionLook;
  expect(getCustomerInfo(look, 11, false)).toMatchObject({
    versionNum: version,
    versionClick: false,
    account: { homeTitle: "VELDO Control", operateTitle: "VELDO Control" },
  });
  // The row's `account` replaces the given one as a whole, so the address is gone rather than
  // merged in.
  expect(getCustomerInfo(look, 11, false).account).not.toHaveProperty("ip");
  expect(Object.keys(getCustomerInfo(look, 0, false).account)).toEqual(["ip", "port"]);
  expect(getCustomerInfo(look, 0, true)).toMatchObject({ bgOption: "", account: { ip: "10.0.0.1" } });
  // A number without a row leaves the look as it was.
  expect(getCustomerInfo(look, 99, false)).toMatchObject({ versionNum: "5.11.2", account: { ip: "10.0.0.1" } });
  // The look passed in must stay unchanged, since the same object serves all the calls above.
  expect(look.logo).toBe("base");
});
