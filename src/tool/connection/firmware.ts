import { isFirmwareFrom } from "../kit/deviceVersion.ts";

/** Whether a "$WEB3VERSION" reply names a firmware that has the commands ending in "V31" and the newer protocols. */
export const hasV31Commands = (fields: string[]) => isFirmwareFrom(31.01, fields);
