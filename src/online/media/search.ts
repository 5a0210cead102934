/*
 * Turns the search form into a platform request, and a stored request into the route of its list.
 * The kind and the position choose one of four request shapes, each tagged with a `playType`. The
 * request types are inferred from these branches, so changing a field here changes what the code
 * that narrows on `playType` can read.
 */
import { PICTURES } from "../../protocol/platform/mediaJson.ts";
import { useOnlineUserStore } from "../host/userStore.ts";
import { splitDateTime } from "../kit/dates.ts";
import type { Span } from "../kit/span.ts";

/** Choices hold the platform's values; 0 stands for all. */
export interface SearchForm extends Span {
  deviceId: string;
  /** As "YYYY-MM". */
  ftpImageTime: string;
  chn: number;
  imageFtpChn: number;
  flowType: number;
  storageType: number;
  /** 0 the recorder, 1 a server. */
  position: number;
  server?: number;
}

export type Search = ReturnType<typeof searchOf>;
export type PlayType = Search["playType"];

const LIST_PATH = "/videoReplay/playList";
/** Where the session storage keeps the last request of each kind. */
export const REQUEST_KEYS = {
  video: "videoListParam",
  image: "imageListParam",
  ftpVideo: "ftpVideoListParam",
  ftpImage: "imageListParam",
} as const;

const STORAGE_SERVER = 2;

export function searchOf(type: "video" | "image", form: SearchForm) {
  const { deviceId, chn, flowType: streamType, server: ftpServerId } = form;
  const span = { deviceId, startTime: splitDateTime(form.startTime), endTime: splitDateTime(form.endTime) };
  const videos = { ...span, logicalChannel: [chn], streamType };

  if (type === "video" && form.position === 0) {
    const obj = { ...videos, avType: 0, searchFileType: 0 as const, storeType: form.storageType };
    return { playType: "video", obj } as const;
  }
  if (type === "video") {
    const onServer = { storeType: STORAGE_SERVER, searchFileType: STORAGE_SERVER, ftpServerId } as const;
    // The channel goes out in `logicalChannel` and stays in `filterChn`, by which the list filters
    // the reply again; 0 keeps every file there.
    const obj = { ...videos, ...onServer, avType: PICTURES, filterChn: chn };
    return { playType: "ftpVideo", obj } as const;
  }
  if (form.position === 0) {
    // Pictures of a recorder are asked for with channel 0, whatever channel the form holds.
    const obj = { ...span, logicalChannel: [0], alarmType: [] as number[], avType: PICTURES };
    return { playType: "image", obj } as const;
  }
  const { userName, userGuid } = useOnlineUserStore().httpUserInfo;
  // The numbers 1 to 16, all asked for together; the channel is narrowed afterwards by `chn`.
  const ioNumber = Array.from({ length: 16 }, (_, index) => index + 1);
  const userInfo = { userName, userGuid };
  const obj = { searchTime: form.ftpImageTime, userInfo, deviceId, ioNumber, ftpServerId, chn: form.imageFtpChn };
  return { playType: "ftpImage", obj } as const;
}

/** The list of the last search of a kind. */
export function listRoute(playType: PlayType) {
  // Both picture kinds read the same entry. With nothing stored, "{}" still parses.
  const obj = sessionStorage.getItem(REQUEST_KEYS[playType]) ?? "{}";
  // Only "image" spreads its fields into the query; the other kinds pass the JSON text whole as
  // `obj`.
  return { path: LIST_PATH, query: { playType, ...(playType === "image" ? JSON.parse(obj) : { obj }) } };
}
