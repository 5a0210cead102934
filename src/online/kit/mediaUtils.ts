import dayjs from "dayjs";
import { base64ToBytes } from "../../protocol/bytes.ts";
import { RequestServerType } from "../../protocol/platform/gen/platform_pb.ts";
import { sizeText } from "../../protocol/size.ts";
import { clockText } from "./dates.ts";

type Labels = readonly string[];
type Code = number | string | null;

/** The place of a media type's label. */
const AV_LABELS: Record<string, number> = { 0: 0, 1: 2, 2: 1, 5: 5 };

/** Has the browser follow a link that is on the page for just that moment. */
export function clickLink(attributes: { href: string; download: string; target?: string }) {
  const link = Object.assign(document.createElement("a"), attributes);
  document.body.appendChild(link).click();
  link.remove();
}

export const MediaUtils = {
  bytesToFileSize: ({ fileSize }: { fileSize?: number | null }) => sizeText(fileSize || 0),

  /** The length of an interval, without its whole days, as "01:02:03". */
  dateTimeFormat({ startTime, endTime }: { startTime: string; endTime: string }): string {
    if (startTime.length <= 5 || endTime.length <= 5) return "";
    const seconds = Math.round(Math.max(0, dayjs(endTime).diff(startTime) || 0) / 1000) % 86_400;
    return clockText(seconds);
  },

  setStreamType: ({ streamType }: { streamType?: Code }, labels: Labels) =>
    [1, 2].includes(Number(streamType)) ? labels[Number(streamType) - 1] : undefined,

  /** The platform leaves type 0 out, and it is read as 0 again. */
  setAvType: ({ avType }: { avType?: Code }, labels: Labels) => labels[AV_LABELS[avType ?? 0] ?? -1] ?? "",

  setRec: (_media: object, labels: Labels) => labels[1],

  base64ToBlob(address: string): Blob {
    const bytes = base64ToBytes(address.slice(address.indexOf(",") + 1));
    return new Blob([bytes], { type: /:(.*?);/.exec(address)?.[1] });
  },

  /** Has the browser download an address; one that would run as a script is refused. */
  saveImg(address: string) {
    if (!/^(https?|blob|data):$/.test(new URL(address, location.href).protocol)) return;
    clickLink({ href: address, download: "" });
  },

  handlePort({ serverType, serverPort }: { serverType: RequestServerType; serverPort: number }, loginPort: string) {
    if (serverType === RequestServerType.ReqServerUserManage) return Number(`${loginPort.charAt(0)}337`);
    if (serverType === RequestServerType.ReqServerFtpVideo) return Number(`${loginPort.charAt(0)}341`);
    return serverPort;
  },
};
