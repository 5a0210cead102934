import { atStart, list } from "../texts.ts";

/** What an input may signal, by code. Some languages name only the first 25. */
export const AlarmInfo = atStart(() => list("ConfigConst.AlarmInfo"));
