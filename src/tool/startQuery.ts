import { parseStartQuery, readAnyCase, type StartKey } from "../protocol/startQuery.ts";
import { startAddress } from "../ui/phone.ts";

/** The query of this page load; the address never changes after it. */
export const startQuery = parseStartQuery(startAddress());

export const getQueryString = (key: StartKey) => startQuery[key];

/** No application imports this. */
export const getQueryString2 = (key: string) => readAnyCase(startAddress(), key);

/** The recorder is reached over its own Wi-Fi, not through a platform. */
export const isOnWifi = () => getQueryString("appType") === "1";

/** The height of the phone's status bar over the page, in px. */
export const statusBarHeight = () => Number(getQueryString("topHeight")) || 0;
