/*
 * Collects a month's pictures from the picture server and later gets the source of one of them.
 * The search asks which days have pictures, logs in, puts the session into the calendar store and
 * then goes through the days one by one. The fetch reads that session from the store, so it relies
 * on a search that got as far as the login.
 */
import { useCalendarStore } from "../host/calendarStore.ts";
import { mediaApi } from "../platform/mediaApi.ts";
import type { MediaRow } from "./rows.ts";
import type { Search } from "./search.ts";

type Request = Extract<Search, { playType: "ftpImage" }>["obj"];

const { VITE_PICTURE_USERNAME: serviceUser = "", VITE_PICTURE_PASSWORD: userPwd = "" } = import.meta.env;

/** A month's pictures on the picture server, or the code with which it refuses. It asks on while `isWanted`. */
export async function searchFtpPictures(request: Request, isWanted: () => boolean) {
  const { deviceId, ftpServerId, ioNumber, chn } = request;
  const { pictureDays = [], requestCmdId: errorCode, hasFailed } = (await mediaApi.searchFtpPictureDays(request)) ?? {};
  const rows: MediaRow[] = [];
  // Without days there is no login, and the stored session stays as it was.
  if (pictureDays.length === 0) return { rows, errorCode, hasFailed };

  const session = (await mediaApi.userLoginQL({ userName: serviceUser, userPwd, language: "en" }))?.sessionId ?? "";
  useCalendarStore().ftpSession = { session };
  const userInfo = { userName: request.userInfo.userName, userGuid: session };
  for (const searchTime of pictureDays) {
    // Checked before each day, so the rows found until then are still returned.
    if (!isWanted()) break;
    const reply = await mediaApi.searchFtpOneDayPicture({ deviceId, ftpServerId, userInfo, searchTime, ioNumber });
    for (const { startTime, endTime, AVChannel: logicalChannel, IONumber } of reply?.picturesArray ?? []) {
      // With `chn` 0 every channel passes; with 3 a picture of channel 5 is dropped.
      if (!chn || logicalChannel === chn)
        rows.push({ startTime, endTime, logicalChannel, deviceId, ftpServerId, IONumber });
    }
  }
  return { rows };
}

/** The source of a listed picture. */
export async function fetchFtpPicture({ deviceId, logicalChannel, startTime, endTime, ftpServerId }: MediaRow) {
  const userInfo = { userName: serviceUser, userGuid: useCalendarStore().ftpSession.session };
  const request = { userInfo, deviceId, ioNumber: [logicalChannel], startTime, endTime, ftpServerId };
  return (await mediaApi.searchFtpPicturesContent(request))?.picturesArray?.[0]?.picturesArray[0]?.fileContent;
}
