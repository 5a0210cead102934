import { atStart, list } from "../texts.ts";

/* What a stream record of the recorder holds, by code. */

export const columnPower = ["D1", "CIF", "QCIF", "960H", "HALF_D1", "720P", "1080P", "1080N", "720N", "960P"] as const;
/** The resolutions of a network camera. No application imports this. */
export const ipcPower = ["1920x1080", "1280x720"] as const;
export const columnVideo = ["H264", "H264+", "H265", "H265+"] as const;
export const columnImage = atStart(() => list("ConfigConst.columnImage"));
export const colimnBitrate = atStart(() => list("ConfigConst.colimnBitrate"));
