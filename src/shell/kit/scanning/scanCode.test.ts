/*
 * Runs the scan and the picture choice against a fake phone whose fields decide what the user
 * picks and what the camera or album yields. Single device calls are spied on where a rejection or
 * the exact arguments matter. Failures are compared as whole objects, since callers get a plain
 * errMsg and not an Error.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { useFakePhone } from "../../../../test/fakePhone.ts";
import { phone as current } from "../../../phone/phone.ts";
import { loadTexts, t } from "../../texts.ts";
import { chooseImage } from "../chooseImage.ts";
import { scanCode } from "./scanCode.ts";

let phone: ReturnType<typeof useFakePhone>;
beforeEach(async () => {
  phone = useFakePhone();
  await loadTexts("en");
});

test("A code comes from the camera or from a picture of the album", async () => {
  phone.scan.result = "from the camera";
  expect((await scanCode({ onlyFromCamera: true })).result).toBe("from the camera");
  // With onlyFromCamera the user isn't asked for a source, so no action sheet has been opened yet.
  expect(phone.sheets).toEqual([]);
  expect((await scanCode()).result).toBe("from the camera");
  expect(phone.sheets).toEqual([[t("common.scan"), t("common.chooseFromAlbum")]]);

  // The choice is an index into the sheet's entries: 0 is the camera, 1 the album, and a negative
  // number means that the sheet was dismissed.
  phone.sheetChoice = 1;
  phone.codeInPicture = "from the album";
  expect(await scanCode()).toMatchObject({ result: "from the album", charSet: "utf-8", path: "_doc/picture.jpg" });
});

test("Each failure of a scan has its reason, and the user hears of it", async () => {
  const camera = vi.spyOn(current.device, "scanCamera");
  for (const errMsg of ["scanCode:fail cancel", "scanCode:fail auth deny"]) {
    camera.mockRejectedValueOnce({ errMsg });
    await expect(scanCode()).rejects.toEqual({ errMsg });
  }
  // Two scans failed but one modal was shown: a message ending in "cancel" is the user's own doing
  // and needs no explanation.
  expect(phone.modals.map(({ title }) => title)).toEqual([t("camera.refused")]);

  phone.sheetChoice = 1;
  // The picture was read without an error but holds no code, so the reason has nothing after
  // "fail".
  await expect(scanCode()).rejects.toEqual({ errMsg: "scanCode:fail" });
  expect(phone.toasts).toEqual([t("common.recognizeFailed")]);
  const wasMasked: boolean[] = [];
  vi.spyOn(current.device, "readCode").mockImplementationOnce(async () => {
    // The overlay is observed from inside the reading, the only time it is up; once the scan has
    // rejected it must be gone, also after a failure.
    wasMasked.push(phone.loading);
    throw new Error("no reader");
  });
  await expect(scanCode()).rejects.toEqual({ errMsg: "scanCode:fail no reader" });
  // Two toasts in all: one for the picture without a code, one for the reader that threw.
  expect([phone.toasts.length, ...wasMasked, phone.loading]).toEqual([2, true, false]);
  phone.images = [];
  await expect(scanCode()).rejects.toEqual({ errMsg: "scanCode:fail no image" });
  phone.sheetChoice = -1;
  await expect(scanCode()).rejects.toEqual({ errMsg: "scanCode:fail cancel" });
});

test("The user is asked for a picture's source only where there is a choice", async () => {
  const pick = vi.spyOn(current.pictures, "chooseImage");
  await chooseImage({ sourceType: ["album"], count: 9 });
  // A single source leaves nothing to ask, and the options reach the phone unchanged.
  expect(pick).toHaveBeenLastCalledWith({ sourceType: ["album"], count: 9 });
  phone.sheetChoice = 0;
  await chooseImage({ cameraText: "Camera" });
  // The chosen entry narrows the sources to one, and count becomes 1 when the caller gives none.
  expect(pick).toHaveBeenLastCalledWith({ sourceType: ["camera"], count: 1 });
  // One sheet after two calls confirms that the album-only call opened none. The caller's camera
  // text replaces the usual one.
  expect(phone.sheets).toEqual([["Camera", t("common.chooseFromAlbum")]]);
  phone.sheetChoice = -1;
  await expect(chooseImage()).rejects.toEqual({ errMsg: "chooseImage:fail cancel" });
});
