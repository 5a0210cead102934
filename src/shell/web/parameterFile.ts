import { phone } from "../../phone/phone.ts";
import type { Call } from "../../protocol/host.ts";
import type { DeviceReply } from "../../protocol/recorder/reply.ts";
import { MessageId } from "../../protocol/recorder/requests.ts";
import { tell } from "../kit/outcome.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { PrintLog } from "../storage/printLog.ts";
import { t } from "../texts.ts";

/** The plug-in writes it at the end of an export. */
const EXPORTED_FILE = "_doc/MDVR/file/UserCfg.ini";

/** 0 imports the recorder's parameter file, 1 exports it, 2 hands the exported one to other applications. */
export function exportAndImport(eventId: 0 | 1 | 2) {
  const tcp = useTcpStore();
  if (eventId === 0) tcp.send({ code: MessageId.ConfigImportRequest, text: "UserConfg.ini" });
  if (eventId === 1) {
    tcp.SET_SHARE_TEXT("");
    tcp.send({ code: MessageId.ConfigExportRequest, text: "" });
  }
  if (eventId !== 2) return;
  if (!tcp.shareText) return tell(t("errMsg.err6"));
  phone.files
    .share({ type: "SYSTEM", filePath: EXPORTED_FILE })
    .catch((failure) => PrintLog.warn("UserCfg.ini", failure));
}

/** Tells the hosted page how its import or export goes on. */
export function reportParameterFile(call: Call, reply: DeviceReply) {
  const tcp = useTcpStore();
  switch (reply.code) {
    case "201":
    case "202":
    case "401":
      return call("callJSResult_importAndExport", Number(reply.code) as 201 | 202 | 401);
    case "203":
    case "8f08":
      tcp.SET_SHARE_TEXT(reply.code === "203" ? tcp.shareText + reply.data : reply.data);
      return call("callJSResult_importAndExport", 200, tcp.shareText);
    case "205":
      return call("callJSResult_importAndExport", 205, reply.data);
  }
}
