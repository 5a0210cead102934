import { type Packet, phone } from "../../phone/phone.ts";
import { PORT_TAKEN } from "../../protocol/companion.ts";
import { t } from "../texts.ts";

let isTold = false;

/** Says so, once for all cameras, when another window of this computer has the recorder's video. */
export async function tellVideoInUse({ code }: Packet) {
  if (code !== PORT_TAKEN || isTold) return;
  isTold = true;
  await phone.dialogs.modal({ title: t("host.notice"), content: t("host.videoInUse"), showCancel: false });
  isTold = false;
}
