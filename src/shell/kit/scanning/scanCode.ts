import { type Failure, phone, type Scan } from "../../../phone/phone.ts";
import { tOr } from "../../texts.ts";
import { chooseImage } from "../chooseImage.ts";
import { uniformMsg } from "../messages.ts";

/** Reads a code with the camera, or from a picture of the album. */
export async function scanCode(options: { onlyFromCamera?: boolean; scanType?: string[] } = {}): Promise<Scan> {
  const { onlyFromCamera, ...scanning } = options;
  if (onlyFromCamera) return phone.device.scanCamera(scanning);

  const sources = [tOr("common.scan", "扫一扫"), tOr("common.chooseFromAlbum", "从相册选择")];
  const choice = await phone.dialogs.actionSheet(sources);
  if (choice < 0) throw { errMsg: "scanCode:fail cancel" };
  if (choice === 0) return phone.device.scanCamera(scanning);

  const { tempFilePaths } = await chooseImage({ sourceType: ["album"] });
  const [picture] = tempFilePaths;
  if (!picture) throw { errMsg: "scanCode:fail no image" };
  const scan = await phone.device.readCode(picture).catch((failure: Failure | Error) => {
    throw { errMsg: `scanCode:fail ${failure instanceof Error ? failure.message : failure.errMsg}` };
  });
  if (!scan) {
    uniformMsg("toast", { title: tOr("common.recognizeFailed", "识别失败") });
    throw { errMsg: "scanCode:fail" };
  }
  return { ...scan, charSet: "utf-8", path: picture };
}
