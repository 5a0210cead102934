import { type Failure, phone, type Scan } from "../../../phone/phone.ts";
import { t, tOr } from "../../texts.ts";
import { chooseImage } from "../chooseImage.ts";
import { openMask } from "../masked.ts";
import { tell } from "../outcome.ts";

type Scanning = { scanType?: string[] };

/** Says that there is no camera, or that it may not be used. */
export const tellNoCamera = () =>
  phone.dialogs.modal({ title: t("camera.refused"), content: t("camera.allow"), showCancel: false });

async function scanCamera(scanning: Scanning): Promise<Scan> {
  try {
    return await phone.device.scanCamera(scanning);
  } catch (failure) {
    if (!(failure as Failure).errMsg.endsWith("cancel")) tellNoCamera();
    throw failure;
  }
}

/** Reads a code with the camera, or from a picture of the album. The user has heard of every failure. */
export async function scanCode(options: Scanning & { onlyFromCamera?: boolean } = {}): Promise<Scan> {
  const { onlyFromCamera, ...scanning } = options;
  if (onlyFromCamera) return scanCamera(scanning);

  const sources = [tOr("common.scan", "扫一扫"), tOr("common.chooseFromAlbum", "从相册选择")];
  const choice = await phone.dialogs.actionSheet(sources);
  if (choice < 0) throw { errMsg: "scanCode:fail cancel" };
  if (choice === 0) return scanCamera(scanning);

  const { tempFilePaths } = await chooseImage({ sourceType: ["album"] });
  const [picture] = tempFilePaths;
  if (!picture) throw { errMsg: "scanCode:fail no image" };
  const tellNoCode = () => tell(tOr("common.recognizeFailed", "识别失败"));
  // It may take seconds, and a code that comes late would replace what the user has entered meanwhile.
  const closeMask = openMask({ timedOut: "" });
  const scan = await phone.device
    .readCode(picture)
    .finally(closeMask)
    .catch((failure: Failure | Error) => {
      tellNoCode();
      throw { errMsg: `scanCode:fail ${failure instanceof Error ? failure.message : failure.errMsg}` };
    });
  if (!scan) {
    tellNoCode();
    throw { errMsg: "scanCode:fail" };
  }
  return { ...scan, charSet: "utf-8", path: picture };
}
