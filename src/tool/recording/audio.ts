import { isOn, setting } from "../kit/command.ts";
import { type Choice, choices } from "../kit/rows/choices.ts";

export const audioFormatOriginList = choices(["ADPCM", "IMA", "DV14", "MG726", "G711A", "G711U", "G726"]);
export const bpsFormatOriginList = choices(["16k", "24k", "32k", "40k"], [1, 2, 3, 4]);

export interface Audio {
  inputGain: number;
  outputGain: number;
  ttsVolume: number;
  audioFormat: string;
  bpsFormat: string;
  /** What the recorder offers. */
  audioFormatList: Choice[];
  bpsFormatList: Choice[];
}

const isNumber = (text: string | undefined): text is string => Boolean(text) && Number.isFinite(Number(text));
const offered = (table: Choice[], digits = "") => table.filter(({ value }) => digits.includes(value));

/** `fiveLevel`: a recorder whose output has five steps has no speech volume. */
export function readAudio(fields: string[], fiveLevel: boolean): Audio | undefined {
  const [input, output, audioFormat, bps, tts, formats, rates] = fields;
  if (!isNumber(input) || !isNumber(output) || !isNumber(audioFormat) || !(fiveLevel || isNumber(tts)))
    return undefined;
  return {
    inputGain: Number(input),
    outputGain: Number(output),
    ttsVolume: Number(tts) || 0,
    audioFormat,
    bpsFormat: isNumber(bps) ? bps : "0",
    audioFormatList: offered(audioFormatOriginList, formats),
    bpsFormatList: offered(bpsFormatOriginList, rates),
  };
}

/** The sound-and-light alarm unit; the page doesn't show its second value. */
export interface AlarmUnit {
  volume: number;
  extra: string;
}

export const readAlarmUnit = ([volume, extra = ""]: string[]): AlarmUnit | undefined =>
  isNumber(volume) ? { volume: Number(volume), extra } : undefined;

export const readPreviewSound = ([flag]: string[]) => (flag === undefined ? undefined : isOn(flag));

/** The three things of the audio page, each from a reply of its own. */
export interface Sound {
  audio?: Audio;
  previewSound?: boolean;
  alarm?: AlarmUnit;
}

/** A setting for each that was read. */
export function soundSettings({ audio, previewSound, alarm }: Sound, fiveLevel: boolean) {
  const settings = [
    audio &&
      setting("$AUDIOSETV3", [
        audio.inputGain,
        audio.outputGain,
        audio.audioFormat,
        audio.bpsFormat,
        ...(fiveLevel ? [] : [audio.ttsVolume]),
      ]),
    previewSound !== undefined && setting("$AUDIOSWITCH", [previewSound]),
    alarm && setting("$MLK530", [alarm.volume, alarm.extra]),
  ].flatMap((commands) => commands || []);
  return settings.length > 0 ? settings : null;
}
