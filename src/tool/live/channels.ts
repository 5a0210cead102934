import { parseCommand } from "../kit/command.ts";

/** All decoding is done in software, so no more channels stream at once. */
export const PAGE_SIZE = 4;
const MAX_CHANNELS = 64;

/** One window of the live view. */
export interface LiveSlot {
  /** Counted from 1. */
  ch: number;
  /** True while paused. */
  playOrPause: boolean;
  /** The toolbar is shown. */
  hoverShow: boolean;
  /** Nothing came in time. */
  error: boolean;
  loading: boolean;
  /** True while the channel is listened to. */
  muted: boolean;
  audioFormat: string;
  /** Frames are held back until one comes with which a decoder can start. */
  waitingIFrame: boolean;
  /** When that wait met its first frame; 0 before. */
  waitIFrameSince: number;
  /** 0 main, 1 sub. */
  streamType?: number;
}

export const newSlot = (ch: number, waitingIFrame: boolean): LiveSlot => ({
  ch,
  playOrPause: false,
  hoverShow: false,
  error: false,
  loading: true,
  muted: false,
  audioFormat: "",
  waitingIFrame,
  waitIFrameSince: 0,
});

/** What a reply tells of the channels: those that it lists, and how many there are in all. */
export interface ChannelReply {
  list: number[];
  padTo?: number;
}

const upTo = (count: number) => Array.from({ length: count }, (_, index) => index + 1);

/** A field of another meaning must not make windows. */
export function parseTotalChn(text = ""): number | undefined {
  const total = Number.parseInt(text, 10);
  return total > 0 && total <= MAX_CHANNELS ? total : undefined;
}

/** "$CAMERAMODE": the total, then a field for each camera that begins with its channel. */
export function readCameraChannels(text: string): ChannelReply | undefined {
  if (!text.split(";")[0]?.includes("CAMERAMODE")) return undefined;
  const [total, ...cameras] = parseCommand(text).fields;
  const list = cameras.map((camera) => Number.parseInt(camera, 10)).filter(Number.isFinite);
  return { list, padTo: parseTotalChn(total) };
}

/** "$GETCHNNUM": the number of the recorder's own channels, then a field for each network camera. */
export function readChannelCount(text: string): ChannelReply | undefined {
  if (!text.includes("$GETCHNNUM")) return undefined;
  const [, total, ...cameras] = text.replace(";", "").split(",");
  const own = Math.max(0, Math.trunc(Number(total)) || 0);
  return { list: upTo(Math.min(own + cameras.length, MAX_CHANNELS)), padTo: parseTotalChn(total) };
}

/** No channel is ever lost, and one that a reply leaves out keeps its place. */
export const mergeChannels = (known: readonly number[], { list, padTo = 0 }: ChannelReply) =>
  [...new Set([...known, ...list, ...upTo(padTo)])].sort((a, b) => a - b);
