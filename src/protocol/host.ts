/**
 * What passes between the shell and the web applications that it hosts once they are loaded: the messages that they
 * post, and the global functions by which the shell answers.
 */

import type { RecordingQuery } from "./recorder/requests.ts";

// ---- messages of the device tool ----

/** One recording to play (`status` false) or to download (`status` true). */
export interface RecordingRequest extends RecordingQuery {
  status: boolean;
  audioEnabled?: unknown;
  fileSize?: number | string;
}

/** The video events, by event id. */
export interface VideoEvents {
  1: RecordingQuery;
  2: { playArr: { ch: number | string; streamType?: number }[] };
  3: object;
  4: RecordingRequest;
  5: object;
  7: object;
  8: { isOpenListen: boolean; ch?: number };
  9: { downloading?: boolean };
  11: { isOpenListen: boolean };
}

/** Other data and actions of the host, by event id. */
export interface OtherEvents {
  1: { deviceId: string; deviceName?: string };
  2: { cmds: string };
  3: object;
  4: { type: number };
  5: object;
}

/** Fuel and power cut-off; the password is an MD5 digest. */
export interface ControlCommand {
  userName: string;
  password: string;
  command: number;
  deviceId?: string;
}

type Event<Events> = { [Id in keyof Events]: { eventId: Id; data: Events[Id] } }[keyof Events];
export type VideoEvent = Event<VideoEvents>;
export type OtherEvent = Event<OtherEvents>;

export type ToolMessage =
  | { code: 10000 } // leave the application
  | { code: 10001; send: string } // text query
  | { code: 10002; send: string; textMark?: number[] } // text setting
  | { code: 10003; send: string } // snapshot
  | { code: 10004; send: VideoEvent | string }
  | { code: 10005; send: { eventId: 0 | 1 | 2; data: object } } // parameter file: import, export, share
  | { code: 10006; send: OtherEvent }
  | { code: 10007; send: { eventId: number; data: ControlCommand } }
  | { code: 70018 }; // one short vibration

// ---- messages of the online application ----

export interface SnapshotPiece {
  fileName: string;
  chunk: string;
  index: number;
  total: number;
}

export type OnlineMessage =
  | { code: 70002; body: { url: string } } // picture to the album
  | { code: 70003; body: { url: string } } // file from the network to the album
  | { code: 70004; body: object } // choose this vehicle
  | { code: 70005; body: { type: "horizon" | "portrait" } }
  | { code: 70006 | 70007 | 70008 | 70009; body: { arr: string } } // favourites, history, tree nodes, open channels
  | { code: 70010; body: { url: string } } // network download
  | { code: 70011; body: { type: 0 | 1; send: string } } // device command: query or setting
  | { code: 70012; body: object } // position of the phone
  | { code: 70013; body: object } // leave the application
  | { code: 70014; body: { url: string } } // open in the system's browser
  | { code: 70015; body: { pushUrl: string; playUrl: string; channel: number; deviceId?: string } } // open intercom
  | { code: 70016; body: { channel: number; deviceId?: string } } // close intercom
  | { code: 70017; body: SnapshotPiece }
  | { code: 70018; body?: object };

/** No application imports this. */
export type HostMessage = ToolMessage | OnlineMessage;

// ---- answers: global functions of the hosted page ----

export type SetResult = "Success" | "Fail";
export type Position = { code: 200; latitude: number; longitude: number } | { code: 201; errMsg: string };

export interface HostCallbacks {
  /** A text reply of the recorder; the online application gets the JSON text of {cmdText}. */
  callJSResult(text: string): void;
  /** The result of a setting; the platform adds its result code to "Fail", a lost connection `LOST`. */
  callJSResult_Status(result: SetResult | string, code?: number): void;
  /** The link is a new one, since now or since `openedAt`: no answer comes to what was asked before. */
  askAgain(openedAt?: number): void;
  callJSResult_IMG(code: 200, picture: string, channel: string): void;
  callJSResult_VideoList(code: 200, list: unknown[] | string): void;
  /** 200 text so far, 201 written, 202 imported, 205 the recorder's result, 401 not a parameter file. */
  callJSResult_importAndExport(state: 200 | 201 | 202 | 205 | 401, text?: string): void;
  callJSResult_historyVideoStream(code: 200, hex: string, payloadType: number, cameAt?: number): void;
  callJSResult_audioFormat(code: 200, format: string, channel: number): void;
  callJSResult_downloadFile(state: DownloadState, text: string): void;
  callJSResult_getBlueTooth(code: 200, devices: string): void;
  callJSResult_getLocation(latitude: number | string, longitude?: number): void;
  callJSResult_intercom(result: object): void;
  callJSResult_networkDownload(code: 200 | 500, message: string, progress: string): void;
  callJSResult_snapshot(result: { code: number; msg: string }): void;
  /** A host's own ADAS screen reports its four measures, joined by "@"; they are valid with state 1. */
  updateUi(state: number | string, values: string): void;
  receiveDataFromApp(message: InitMessage): void;
  /** False when no page of the application lies under the open one. */
  goBackOnePage(): boolean;
  clearPageLoading(): void;
  __tvkSetHapticEnabled(enabled: boolean): void;
  /**
   * One packet of a channel's live stream; the payload type is 98 for H.264, 99 for H.265. `cameAt` is when it reached
   * the phone; a host may leave it out.
   */
  [stream: `callJSResult_realVideoStream_${number}`]: (
    code: 200,
    hex: string,
    payloadType: number,
    channel: number,
    dataType: number,
    cameAt?: number,
  ) => void;
}

/** Calls a function of the hosted page; without the page or the function nothing happens. */
export type Call = <Name extends keyof HostCallbacks>(name: Name, ...args: Parameters<HostCallbacks[Name]>) => unknown;

export const downloadTexts = {
  402: "已完成",
  403: "失败",
  404: "不完整",
  405: "处理中",
  406: "已取消",
} as const;
/** 200 carries the progress in digits. */
export type DownloadState = 200 | keyof typeof downloadTexts;

// ---- the state that the online application starts with ----

export interface InitMessage {
  code: 60000;
  body: {
    httpUserInfo: unknown;
    serverInfo: unknown;
    serverList: unknown[];
    httpInfo: unknown;
    deviceData: unknown;
    deviceInfo: unknown;
    collectInfo: unknown[];
    searchList: unknown[];
    rootNode: unknown;
    allTreeNode: unknown[];
    permitData: unknown;
    versionType: number;
    permitAllData: unknown;
    commonOpen: string;
    defaultStyle: { themeColor: string };
    iosVersion: string;
    appType: "app";
  };
}
