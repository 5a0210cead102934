import type { MediaRow } from "./rows.ts";

export interface DownloadForm extends MediaRow {
  /** 1 is this phone. */
  savePath: number;
  /** 0 audio and video, 1 audio, 2 video. */
  avType: number;
  fileType: number;
  /** "-" once the span is another than that of the listed file. */
  renderFileSize?: string;
}

const AUDIO = 1;

/** The file formats of a media type; choosing the type chooses the first. */
// biome-ignore format: a row each
export const formatsOf = (avType: number) =>
  avType === AUDIO
    ? [{ value: 3, text: "mp3" }, { value: 2, text: "wav" }]
    : [{ value: 0, text: "mp4" }, { value: 1, text: "avi" }];

export const formatName = ({ avType, fileType }: DownloadForm) =>
  formatsOf(avType).find(({ value }) => value === fileType)?.text ?? "";
