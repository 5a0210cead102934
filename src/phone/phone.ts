/**
 * What a phone gives the application. The shell speaks to these interfaces only; `browser/` is the build that runs in
 * a browser, with the companion process as the device side. Failures reject with `{errMsg}`; times are in ms.
 */
import type { PlaybackRequest } from "../protocol/companion.ts";
import type { RecordingQuery } from "../protocol/recorder/requests.ts";

export type { PlaybackRequest, RecordingQuery };

export type Query = Record<string, string>;
export type Callback<T> = (result: T) => void;
export type Off = () => void;
export type Json = string | number | boolean | null | object;
/** Of a request that `isUnsent` nothing has left: the other side knows of nothing. */
export type Failure = { errMsg: string; isUnsent?: boolean };

export interface Pages {
  /** Query values are decoded once; `path` holds raw "@", "$" and "#". */
  navigateTo(address: string): void;
  redirectTo(address: string): void;
  reLaunch(address: string): void;
  switchTab(address: string): void;
  navigateBack(delta?: number): void;
  /** Called in the root component's set-up. Show and hide follow the window's visibility. */
  onApp(handlers: { launch?(options: { query: Query }): void; show?(): void; hide?(): void }): void;
  /** Called in a page's set-up; the handlers go with the page. `backPress` gives true when the page has dealt with it. */
  onPage(handlers: PageHandlers): void;
  /** Calls `h5Qrcode` of the page just below this one. */
  h5Qrcode(scan: { code: string }): void;
  setTitle(text: string): void;
  setTabItem(item: { index: number; text?: string; iconPath?: string; selectedIconPath?: string }): void;
  setTabStyle(style: { color: string; selectedColor: string }): void;
  lockOrientation(orientation: "portrait-primary" | "landscape-primary"): void;
  /** Loads the pages whose addresses begin with one of these before they are wanted. */
  preload(beginnings: string[]): void;
}

export interface PageHandlers {
  load?(query: Query): void;
  /** Also when the application comes back to the foreground. */
  show?(): void;
  hide?(): void;
  unload?(): void;
  backPress?(): boolean;
  /** Takes the code that the page above has read. */
  h5Qrcode?(scan: { code: string }): void;
}

export interface Dialogs {
  toast(options: { title: string; icon?: "none" | "success" | "error"; duration?: number; mask?: boolean }): void;
  showLoading(options?: { title?: string; mask?: boolean }): void;
  hideLoading(): void;
  modal(options: {
    title?: string;
    content: string;
    confirmText?: string;
    cancelText?: string;
    showCancel?: boolean;
    /** Takes the question back, which counts as Cancel. */
    signal?: AbortSignal;
  }): Promise<boolean>;
  /** The chosen position; -1 when the sheet was dismissed. */
  actionSheet(itemList: string[]): Promise<number>;
}

export interface Store {
  /** An absent key reads as the empty text. */
  get(key: string): string;
  set(key: string, value: string): void;
  remove(key: string): void;
  /** Everything, credentials included. */
  clear(): Promise<void>;
  secret: {
    get(key: string): Promise<string>;
    set(key: string, value: string): Promise<void>;
    remove(key: string): Promise<void>;
  };
}

/** The application may be open in several windows, which share its storage. On a phone there is one. */
export interface Windows {
  own: string;
  isOpen(name: string): Promise<boolean>;
}

export interface Scan {
  result: string;
  scanType: string;
  charSet: string;
  path: string;
}

export interface Device {
  systemInfo(): { platform: string; statusBarHeight: number; [key: string]: unknown };
  /** Never "auto". */
  getLocale(): string;
  /** Restarts the application. */
  setLocale(code: string): void;
  vibrate(ms: number): boolean;
  /** WGS-84; a failure's `errMsg` holds "auth deny" or "timeout". */
  getLocation(): Promise<{ latitude: number; longitude: number }>;
  scanCamera(options: { scanType?: string[] }): Promise<Scan>;
  readCode(picture: string): Promise<Scan | null>;
  openWifiSettings(): void;
  cacheSize(): Promise<number>;
  clearCache(): Promise<void>;
}

export interface Pictures {
  chooseImage(options: {
    count?: number;
    sourceType?: ("album" | "camera")[];
    sizeType?: string[];
  }): Promise<{ tempFilePaths: string[]; tempFiles: { path: string; size: number }[] }>;
  /** False for a file that is no picture, or one of a kind that can't be drawn here. */
  canShow(path: string): Promise<boolean>;
  preview(options: { urls: string[]; current: number; actions?: string[] }): void;
  saveToAlbum(path: string): Promise<void>;
}

export interface Files {
  /** Paths begin with "_doc/", or are temporary paths that the phone gave. */
  read(path: string): Promise<Uint8Array>;
  write(path: string, data: Uint8Array): Promise<string>;
  share(options: { type: "SYSTEM"; filePath: string }): Promise<void>;
  offer(name: string, text: string): void;
}

export interface HttpReply {
  statusCode: number;
  data: unknown;
  header: Query;
}

/** "close": the other side has ended the connection; "error": it failed or was cut. */
export interface PhoneSocket {
  send(bytes: Uint8Array): void;
  close(): void;
  on(event: "open" | "close", handler: () => void): Off;
  on(event: "message", handler: (bytes: Uint8Array) => void): Off;
  on(event: "error", handler: (failure: Failure) => void): Off;
}

export interface Network {
  request(options: {
    url: string;
    method?: string;
    data?: Uint8Array | object;
    header?: Query;
    timeout?: number;
    reply?: "bytes" | "json";
  }): { done: Promise<HttpReply>; abort(): void };
  upload(options: {
    url: string;
    filePath: string;
    name: "file" | "image";
    formData?: Query;
    header?: Query;
    reply?: "bytes" | "json";
  }): Promise<HttpReply>;
  download(options: { url: string }): Promise<{ statusCode: number; tempFilePath: string }>;
  socket(url: string): PhoneSocket;
  /**
   * Ends with the requests to a service that are under way now, and gives whether there were any: of the application and
   * the pages inside it, also of those that are closed. The service is a part of the address.
   */
  requestsTo(service: string): Promise<boolean>;
  /** The phone's own addresses, and its router's, which is empty when the system doesn't tell it. */
  ownNetwork(): Promise<{ addresses: string[]; gateway: string }>;
}

/** An embedded web application, seen from the page that holds it. */
export interface WebView {
  onMessage(handler: (messages: unknown[]) => void): Off;
  onLoaded(handler: () => void): Off;
  /** Calls a global function of the embedded page; an absent function is no failure. Gives what it returns. */
  call(name: string, ...args: Json[]): unknown;
}

/** The shell, seen from an embedded web application. */
export interface InsidePage {
  postMessage(message: { target?: "web_view"; data: object }): void;
  navigateBack(): void;
  /** On a screen that is wider than a phone, the page gets all of its width. */
  fillWindow(fills: boolean): void;
}

export interface Packet {
  code: number;
  msg: string;
  streamType?: number;
  dataType?: number;
  audioFormat?: string;
  channel?: number;
  /** When it reached the phone, by `Date.now()`. */
  cameAt?: number;
}

/** One event of the recorder link: 0 connected, 200 received bytes as hex text, others as the link store reads them. */
export interface LinkEvent {
  code: number;
  // biome-ignore lint/suspicious/noExplicitAny: hex text, a recording list or a result, by code
  data?: any;
  msg?: string;
  /** With 0: the connection of before goes on, and with it all that was asked over it. */
  isKept?: boolean;
}

/** The native plug-in that owns all device input and output. */
export interface Zanthe {
  mobile: boolean;
  clientConnect(options: { ip: string; port: number }, callback: Callback<LinkEvent>): void;
  clientSend(options: { code: number; text: string | string[] | RecordingQuery }): void;
  clientClose(): void;
  /** Another name of `clientConnect`. */
  connect: Zanthe["clientConnect"];
  /** Sends hex texts as they are. */
  sendBytes(options: { text: string[] }): void;
  encodeSNCode(options: object): void;
  getWifi(callback: Callback<{ wifiName: string }>): void;
  startWifiMonitor(callback: Callback<{ wifiName: string }>): void;
  stopWifiMonitor(): void;
  getAddress(callback: Callback<{ address: string }>): void;
  serverCreate(
    options: { ip: string; port: number; channel: number; streamType?: number },
    callback: Callback<Packet>,
  ): void;
  serverClose(): void;
  dowloadVideoFile(options: PlaybackRequest, callback: Callback<Packet>): void;
  dowloadVideoClose(): void;
  serversAudioStop(): void;
  togglePlaybackAudio(options: { isOpenListen: boolean }): void;
  toggleAudioService(options: { ch?: number; isOpenListen: boolean }, callback: Callback<Packet>): void;
  /** Devices as texts joined by ",". */
  startBluetooth(options: object, callback: Callback<{ body: string }>): void;
  endBluetooth(): void;
  startHttp(): void;
  getIOSVersion(callback: Callback<{ code: string }>): void;
  /** http and https only. */
  openUrlInBrower(options: { url: string }, callback: Callback<{ code: number }>): void;
  dowloadNetWorkFile(
    options: { url: string },
    callback: Callback<{ code: number; msg: string; progress: string }>,
  ): void;
  /**
   * Besides its result it reports the call as { type: "status", state }: "running" once it is connected, and "stopped"
   * when it is lost.
   */
  openIntercom(options: { pushUrl: string; playUrl: string; ch: number }, callback: Callback<object>): void;
  closeIntercom(options: { ch: number }, callback: Callback<object>): void;
}

/** A second plug-in with bare sockets, for the legacy recording page and the link test page. */
export interface RawTcp {
  connect(
    options: { charsetname: "GBK"; channel: ""; ip: string; port: string },
    callback: Callback<{ status?: "0" | "1"; receivedHexMsg?: string }>,
  ): void;
  /** Code 2: closed, 4: data. */
  bind(
    options: { ip: string; port: number; charset: "HEX" },
    callback: Callback<{ code: number; data?: string }>,
  ): void;
  disconnect(callback: () => void): void;
  unbind(callback: () => void): void;
}

export interface Phone {
  pages: Pages;
  dialogs: Dialogs;
  store: Store;
  windows: Windows;
  device: Device;
  pictures: Pictures;
  files: Files;
  network: Network;
  zanthe: Zanthe;
  rawTcp: RawTcp;
}

/** The phone that this build runs on; the entry sets it before anything else runs. */
export let phone: Phone;

export function setPhone(build: Phone) {
  phone = build;
}
