// No application imports this.

import { getQueryString } from "../../startQuery.ts";

/** What the pages with snapshots tell the media server: the build's own session if it has one, else the user's. */
export const pictureRequest = (strDeviceID = getQueryString("deviceId")) => ({
  strDeviceID,
  sessionId: import.meta.env.VITE_MEDIA_SESSION_ID || getQueryString("sessionId"),
});
