import { isOn, setting } from "../kit/command.ts";

/** How one channel of the main or the sub stream is encoded, in the recorder's codes. */
export interface CodeStreamRecord {
  /** Counted from 1. */
  channel: string;
  /** Of no meaning to the pages; it goes back as it came. */
  kept: string;
  audio: string;
  resolution: string;
  frameRate: string;
  bitType: string;
  /** In kbit/s. */
  bitrate: string;
  quality: string;
  codec: string;
}

/** What the recorder allows a channel. */
export interface Limits {
  resolutions: string[];
  columnFramerate: string[];
  /** One for each quality code. */
  colomnBitrateList: string[];
  qualities: string[];
  codecs: string[];
}

export interface StreamChannel {
  record: CodeStreamRecord;
  limits: Limits;
  /** How many fields the reply gave; the record's others are empty. */
  length: number;
}

export const FIXED = "0";
export const VARIABLE = "1";

const order = [
  "channel",
  "kept",
  "audio",
  "resolution",
  "frameRate",
  "bitType",
  "bitrate",
  "quality",
  "codec",
] as const;

export const isWhole = ({ length }: StreamChannel) => length >= order.length;

/** Type "1" is the main stream, any other the sub stream. */
export const streamOf = (type: string | undefined) =>
  type === "1"
    ? { position: 0, recordCommand: "$MAINRECORDV3", bitrateCommand: "$MAINBITRATE" }
    : { position: 1, recordCommand: "$SUBRECORDV3", bitrateCommand: "$SUBBITRATE" };

const readList = (text = "") => text.split("*").filter(Boolean);

function readChannel(field: string): StreamChannel {
  const values = field.split("#");
  const [codec = "", limitText = ""] = values[8]?.split(":") ?? [];
  const [resolutions, frameRates, , bitrates, qualities, codecs] = limitText.split("@@");
  const record = Object.fromEntries(order.map((name, place) => [name, values[place] ?? ""]));
  return {
    record: { ...record, codec } as CodeStreamRecord,
    limits: {
      resolutions: readList(resolutions),
      columnFramerate: readList(frameRates),
      colomnBitrateList: readList(bitrates),
      qualities: readList(qualities),
      codecs: readList(codecs),
    },
    length: values.length,
  };
}

/** The recorder's own channels; network cameras encode by themselves. */
export const readChannels = (fields: string[]) =>
  fields.filter((field) => field && !field.includes("IPC")).map(readChannel);

/** The channel with the values of the form; it keeps its number. */
export const withForm = (target: StreamChannel, form: CodeStreamRecord): StreamChannel => ({
  ...target,
  record: { ...form, channel: target.record.channel, audio: isOn(form.audio) ? "1" : "0" },
  length: order.length,
});

export const streamSetting = (command: string, channels: StreamChannel[]) =>
  setting(
    command,
    channels.map(({ record, length }) => order.slice(0, length).map((name) => record[name])),
    "~",
  );

/** The bitrates for another resolution or frame rate, and the one among them that the recorder proposes. */
export function readBitrates([, list, position]: string[]) {
  const colomnBitrateList = readList(list);
  const quality = Number(position) - 1;
  const bitrate = colomnBitrateList[quality];
  return bitrate === undefined ? undefined : { colomnBitrateList, bitrate, quality: String(quality) };
}

export const estimateQuery = ({ bitType, bitrate, codec }: CodeStreamRecord) =>
  `$RECORDNOTE,${bitType},${bitrate},${codec}`;

/** Gigabytes per hour as the recorder wrote them; empty when the reply holds no number. */
export const readEstimate = ([size = ""]: string[]) => (Number.isFinite(Number(size)) ? size : "");

/** The same from the bitrate alone, until the recorder has answered. */
export function ownEstimate({ bitrate }: CodeStreamRecord) {
  const size = (Number(bitrate) * 3600) / 1024 / 1024 / 8;
  return Number.isFinite(size) ? size.toFixed(2) : "";
}

export const perHour = (size = "") => `${size} GB/h`;
