import { phone } from "../../phone/phone.ts";
import { tell } from "../kit/outcome.ts";
import { type ShellText, t } from "../texts.ts";

/** Saves a picture or a video of the phone to its album and tells the user. */
export async function saveToAlbum(path: string, done: ShellText): Promise<void> {
  const title = await phone.pictures.saveToAlbum(path).then(
    () => t(done),
    () => t("host.saveFailed"),
  );
  tell(title);
}

export async function downloadToAlbum(url: string): Promise<void> {
  try {
    const { statusCode, tempFilePath } = await phone.network.download({ url });
    if (statusCode === 200) await saveToAlbum(tempFilePath, "host.saved");
  } catch {
    tell(t("host.saveFailed"));
  }
}
