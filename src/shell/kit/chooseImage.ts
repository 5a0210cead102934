import { type Pictures, phone } from "../../phone/phone.ts";
import { tOr } from "../texts.ts";

type Options = Parameters<Pictures["chooseImage"]>[0] & { cameraText?: string; albumText?: string };

/** Asks for the source, unless the options leave only one, and lets the user take or pick pictures. */
export async function chooseImage(options: Options = {}): ReturnType<Pictures["chooseImage"]> {
  const {
    cameraText = tOr("common.takePhoto", "拍照"),
    albumText = tOr("common.chooseFromAlbum", "从相册选择"),
    ...picking
  } = { count: 1, sourceType: ["album", "camera"] as ("album" | "camera")[], ...options };
  if (picking.sourceType.length === 1) return phone.pictures.chooseImage(picking);

  const choice = await phone.dialogs.actionSheet([cameraText, albumText]);
  if (choice < 0) throw { errMsg: "chooseImage:fail cancel" };
  return phone.pictures.chooseImage({ ...picking, sourceType: [choice === 0 ? "camera" : "album"] });
}
