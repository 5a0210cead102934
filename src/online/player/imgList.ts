export { default as bg_video } from "./poster.svg";

const LINES = "fill='none' stroke-width='1.8' stroke-linecap='round' stroke-linejoin='round'";

/** A white line drawing of 24 by 24, as a picture's source. */
export const lineIcon = (path: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 24 24' stroke='white' ${LINES}><path d='${path}'/></svg>`,
  )}`;

const SPEAKER = "M4 9.5v5h3.5l4.5 4v-13l-4.5 4z";
const MICROPHONE = "M9 6a3 3 0 0 1 6 0v5a3 3 0 0 1-6 0zM5.5 11a6.5 6.5 0 0 0 13 0M12 17.5V21";
const play = lineIcon("M8 5v14l11-7z");
const pause = lineIcon("M9 5v14M15 5v14");
const audio = lineIcon(`${SPEAKER}M15.5 9a4.2 4.2 0 0 1 0 6M18 6.5a7.8 7.8 0 0 1 0 11`);
const mute1 = lineIcon(`${SPEAKER}M16 9.5l5 5M21 9.5l-5 5`);
const speaker2 = lineIcon(MICROPHONE);
const speakerClose2 = lineIcon(`${MICROPHONE}M4 3l16 18`);

export const imgList = {
  play,
  pause,
  audio,
  mute1,
  speaker2,
  speakerClose2,
  btnVideoOpen: play,
  btnVideoPause: pause,
  btnVideoClose: lineIcon("M6 6h12v12H6z"),
  btnSnapshot: lineIcon("M3 8h4l2-3h6l2 3h4v11H3zM8.5 13a3.5 3.5 0 1 0 7 0a3.5 3.5 0 1 0-7 0"),
  btnMicrophoneOn: speaker2,
  btnMicrophoneOff: speakerClose2,
  btnMonitorOn: audio,
  btnMonitorOff: mute1,
  btnFullscreen: lineIcon("M4 9V4h5M15 4h5v5M20 15v5h-5M9 20H4v-5"),
  btnCarStatus: lineIcon(
    "M12 21c-4-4-7-7.5-7-11a7 7 0 0 1 14 0c0 3.5-3 7-7 11zM9.5 10a2.5 2.5 0 1 0 5 0a2.5 2.5 0 1 0-5 0",
  ),
  narrow: lineIcon("M9 4v5H4M20 9h-5V4M15 20v-5h5M4 15h5v5"),
  download: lineIcon("M12 4v11M7 10.5l5 5 5-5M5 20h14"),
  prev: lineIcon("M15 5l-7 7 7 7"),
  next: lineIcon("M9 5l7 7-7 7"),
};
