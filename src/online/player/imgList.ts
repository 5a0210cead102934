/*
 * Gives the video pages their pictures: a poster, a table from the pages' own names to the shared
 * signs, and a maker of line drawings as data addresses. Several names lead to the same sign, as
 * `play` and `btnVideoOpen` do. A change to a shared sign therefore shows under each of its names.
 */
import { signs } from "../../ui/signs.ts";

export { default as bg_video } from "./poster.svg";

const LINES = "fill='none' stroke-width='1.8' stroke-linecap='round' stroke-linejoin='round'";

/** A white line drawing of 24 by 24, as a picture's source. */
export const lineIcon = (path: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 24 24' stroke='white' ${LINES}><path d='${path}'/></svg>`,
  )}`;

/** The signs of the online video pages. */
export const imgList = {
  play: signs.play,
  pause: signs.pause,
  audio: signs.sound,
  mute1: signs.mute,
  speaker2: signs.microphone,
  speakerClose2: signs.microphoneOff,
  btnVideoOpen: signs.play,
  btnVideoPause: signs.pause,
  btnVideoClose: signs.stop,
  btnSnapshot: signs.camera,
  btnMicrophoneOn: signs.microphone,
  btnMicrophoneOff: signs.microphoneOff,
  btnMonitorOn: signs.sound,
  btnMonitorOff: signs.mute,
  btnFullscreen: signs.enlarge,
  btnCarStatus: signs.place,
  narrow: signs.shrink,
  download: signs.download,
  prev: signs.previous,
  next: signs.next,
};
