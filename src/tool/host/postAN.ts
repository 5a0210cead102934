import type { ControlCommand, OtherEvents, ToolMessage, VideoEvents } from "../../protocol/host.ts";
import { insidePage } from "../../ui/phone.ts";
import { router } from "../router.ts";
import { getQueryString } from "../startQuery.ts";
import { useCarStore } from "../stores.ts";
import { t } from "../texts.ts";
import { browserVersion } from "./browser.ts";

/** The tool's own connection to the platform; it takes over device commands when the start query names a platform. */
export interface Remote {
  getCmd(command: string): void;
  setCmd(command: string, textMark?: number[]): void;
  setOtherCmd(command: ControlCommand, eventId: number): void;
  getWsConnected(): boolean;
  onLogin(run: () => void): (() => void) | undefined;
}

let remote: Remote | undefined;
export function useRemote(connection?: Remote) {
  remote = connection;
}

/** Whether device commands take the tool's own connection. */
export const isRemote = () => remote !== undefined;

/** Whether the platform can be reached now. */
export const getWsConnected = () => remote?.getWsConnected() ?? false;

/**
 * `run` hears when the first queries leave, which on a platform wait for the login; the returned function takes it back.
 * Undefined when they leave at once.
 */
export const onLogin = (run: () => void) => remote?.onLogin(run);

type NativeCall = [method: string, ...args: unknown[]];

/** The ways of one request, tried in this order: platform, Android host object, iOS handler, posted message. */
interface Ways<Args extends unknown[]> {
  remote?: (remote: Remote, ...args: Args) => void;
  android?: (...args: Args) => NativeCall;
  ios?: (...args: Args) => NativeCall;
  message?: (...args: Args) => ToolMessage;
  /** How long a posted message waits, in ms. */
  delay?: number;
}

const isAndroid = browserVersion.android;

function callNative(android?: NativeCall, ios?: NativeCall): boolean {
  const [method, ...args] = (isAndroid ? android : ios) ?? [];
  if (!method) return false;
  const { AN, webkit } = globalThis as unknown as {
    AN?: Record<string, (...args: unknown[]) => unknown>;
    webkit?: { messageHandlers?: Record<string, { postMessage(data: unknown): void }> };
  };
  const host = isAndroid ? AN : webkit?.messageHandlers;
  if (!host?.[method]) return false;
  if (isAndroid) AN?.[method]?.(...args);
  else webkit?.messageHandlers?.[method]?.postMessage(args.length > 1 ? args : args[0]);
  return true;
}

function request<Args extends unknown[]>(ways: Ways<Args>) {
  return (...args: Args): void => {
    if (remote && ways.remote) {
      ways.remote(remote, ...args);
      return;
    }
    if (callNative(ways.android?.(...args), ways.ios?.(...args))) return;
    const data = ways.message?.(...args);
    if (!data) return;
    const post = () => insidePage.postMessage({ target: "web_view", data });
    if (ways.delay) setTimeout(post, ways.delay);
    else post();
  };
}

const snapshot = (channel: number | string) => `$SNAPSHOT,${channel},5`;
const other = request<[command: ControlCommand, eventId: number]>({
  remote: (platform, command, eventId) => platform.setOtherCmd(command, eventId),
  android: (command) => ["setOtherCmd", command],
  ios: (command) => ["IosSendSetting", command],
  message: (data, eventId) => ({ code: 10007, send: { data, eventId } }),
});

type SettingArgs = [command: string, textMark?: number[]];
const settingByHost: Ways<SettingArgs> = {
  android: (command, textMark) => ["sendSetting", command, textMark],
  ios: (command, textMark) => ["IosSendSetting", command, textMark],
  message: (send, textMark) => ({ code: 10002, send, ...(textMark && { textMark }) }),
};

/** All that a page asks of anything outside itself. Answers come through the global callbacks, never from here. */
export const postAN = {
  getBrowser: () => browserVersion,

  /** A device query. */
  ANSend: request<[command: string]>({
    remote: (platform, command) => platform.getCmd(command),
    android: (command) => ["sendSelect", command],
    ios: (command) => ["IosSendSelect", command],
    message: (send) => ({ code: 10001, send }),
    delay: 100,
  }),

  /** A device setting. */
  ANsendSetting: request<SettingArgs>({
    ...settingByHost,
    remote: (platform, command, textMark) => platform.setCmd(command, textMark),
  }),

  /** The same by the host's connection, for what must arrive although the tool's own one is down. */
  settingByHost: request(settingByHost),

  ANsendSelectPhoto: request<[channel: number | string]>({
    android: (channel) => ["sendSelectPhoto", snapshot(channel)],
    ios: (channel) => ["sendSelectPhoto", snapshot(channel)],
    message: (channel) => ({ code: 10003, send: snapshot(channel) }),
  }),

  /** Live video, recordings, playback, download and audio. Desktop hosts read the JSON text. */
  ANsendVideo<Id extends keyof VideoEvents>(record: VideoEvents[Id], eventId: Id) {
    const event = { data: { ...record }, eventId } as Extract<ToolMessage, { code: 10004 }>["send"];
    const isDesktop = ["3", "4"].includes(useCarStore().launchVersion);
    const send = isDesktop ? JSON.stringify({ ...(event as object), str: "dov" }) : event;
    insidePage.postMessage({ target: "web_view", data: { code: 10004, send } satisfies ToolMessage });
  },

  /** The parameter file: 0 import, 1 export, 2 share. */
  ANsendExOrIm: request<[data: object, eventId: 0 | 1 | 2]>({
    message: (data, eventId) => ({ code: 10005, send: { data: { ...data }, eventId } }),
  }),

  ANSetOtherData<Id extends keyof OtherEvents>(data: OtherEvents[Id], eventId: Id) {
    const send = { data: { ...data }, eventId } as Extract<ToolMessage, { code: 10006 }>["send"];
    insidePage.postMessage({ target: "web_view", data: { code: 10006, send } satisfies ToolMessage });
  },

  /** Fuel and power cut-off. */
  ANsendOtherSetting(command: ControlCommand, eventId: number) {
    other(Object.assign(command, { deviceId: useCarStore().deviceId }), eventId);
  },

  /** The host's own screens for the reversing camera and for live video. */
  ANStartBack: request<[channel: number | string]>({
    android: (channel) => ["start_Back", channel],
    ios: (channel) => ["IosReversingCamera", channel],
  }),
  videoLive: request<[]>({ android: () => ["startVideoLive", t("videoLive"), "1"] }),
  showLogs: request<[]>({ android: () => ["showLogs", "logs"] }),

  /** An iOS host takes the title on a channel of its own, or else in a handler of the same name. */
  setTitle(title: string) {
    const { IosFinishWeb } = globalThis as { IosFinishWeb?: { postMessage(text: string): void } };
    if (IosFinishWeb && !isAndroid) IosFinishWeb.postMessage(title);
    else callNative(undefined, ["IosFinishWeb", title]);
  },

  /** A calibration by its number; without a screen of the host's own, the canvas in this application opens. */
  calibrationFn(number: keyof typeof calibrations, parameters: string) {
    const [title, screen, path, query] = calibrations[number];
    if (callNative(["startAI", title, screen, parameters], ["startAI", screen, parameters])) return;
    router.push({ path, query: { jump: "0", ...(query ?? { adasInfo: JSON.stringify(parameters.split("@")) }) } });
  },

  /** The version that the host names, not the recorder's. */
  ANVersion: () => fromHost("version") ?? getQueryString("version"),
  ANgetDate: () => fromHost("time") ?? "",
  ANFuncList: () => (fromHost("funcList") ?? getQueryString("funcList"))?.split(","),

  /** Leaves the application. */
  finishWeb() {
    if (isAndroid) postAN.ANSend("$IOSTATE,0");
    leave();
  },
};

const leave = request<[]>({
  android: () => ["finishWeb"],
  ios: () => ["IosFinishWeb", "true"],
  message: () => ({ code: 10000 }),
});

function fromHost(name: string): string | undefined {
  const { AN } = globalThis as unknown as { AN?: { getParam?(name: string): string } };
  return isAndroid ? AN?.getParam?.(name) : undefined;
}

const calibrations = {
  1: ["ADAS", "ADAS", "/ADASCanvas", undefined],
  2: ["DSM 1", "DSM1", "/DSM1Canvas", { calibStr: "dsm1" }],
  3: ["DSM 2", "DSM2", "/HODCanvas", { calibStr: "dsm2" }],
  4: ["BSD 1", "BSD1", "/BSDCanvas", { calibStr: "bsd1" }],
  5: ["BSD 2", "BSD2", "/BSDCanvas", { calibStr: "bsd2" }],
  6: ["BSD 3", "BSD3", "/BSDCanvas", { calibStr: "bsd3" }],
  7: ["BSD 4", "BSD4", "/BSDCanvas", { calibStr: "bsd4" }],
} as const;
