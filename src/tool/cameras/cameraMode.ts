import { setting } from "../kit/command.ts";

/** The resolutions of a camera, from code 1 on; code 0 switches it off. */
const defineColumns = ["960H", "720P", "1080P", "TVI 720P", "TVI 1080P", "CVI 720P", "CVI 1080P", "960P"];

export const resolutionName = (code: string) => defineColumns[Number(code) - 1] ?? "";

export interface Camera {
  /** Counted from 1. */
  ch: number;
  code: string;
  isOn: boolean;
  /** The codes that it can run at; a camera that names none can't be set. */
  supported?: string[];
}

/** A camera entry of "$CAMERAMODE", such as "2#3:1*2*3". */
export function readCamera(entry = ""): Camera | undefined {
  const [, ch, code = "", supported] = /^(\d+)#(\d*)(?::(.*))?$/.exec(entry) ?? [];
  if (ch === undefined) return undefined;
  return { ch: Number(ch), code, isOn: Number(code) !== 0, supported: supported?.split("*") };
}

/** The fields of a reply: the video format, then the camera entries. One that is garbled would shift the others. */
export function readCameraMode([format, ...rest]: string[]): string[] | undefined {
  const entries = rest.filter(Boolean);
  return format !== undefined && entries.every(readCamera) ? [format, ...entries] : undefined;
}

/** The video format and every camera's code; `edited` gives one camera another. Without cameras it has no fields. */
export function cameraModeSetting(
  command: string,
  [format = "", ...entries]: readonly string[],
  edited?: { index: number; code: string },
) {
  if (edited && entries[edited.index] === undefined) return null;
  const codes = entries.map((entry, index) => (index === edited?.index ? edited.code : readCamera(entry)?.code));
  if (!codes.every((code) => code !== undefined)) return null;
  return setting(command, codes.length > 0 ? [format, ...codes] : [""]);
}

/** What a tile of the list stands for: the camera's channel, counted from 1, and its entry. */
export interface ChannelEntry {
  ch: number;
  str: string;
}

export const channelEntries = (entries: readonly string[]): ChannelEntry[] =>
  entries.map((str) => ({ ch: Number.parseInt(str, 10), str }));

/** What a list page hands to the editor. */
export interface HandedCamera {
  /** Counted from 0. */
  channel?: number;
  /** The camera's entry, and its place among the entries. */
  e: string;
  index: number;
  allCmd: string[];
  nowCmd: string;
  /** From the list with snapshots, through the platform. */
  img?: string;
  deviceId?: string;
}
