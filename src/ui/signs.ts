/**
 * Holds the line drawings on the video buttons as SVG path data. Speaker and microphone stand
 * apart because two signs share each: what is appended for waves, a cross or a stroke starts with
 * an absolute "M", so it doesn't depend on where the shared part ends.
 */
const SPEAKER = "M4 9.5v5h3.5l4.5 4v-13l-4.5 4z";
const MICROPHONE = "M9 6a3 3 0 0 1 6 0v5a3 3 0 0 1-6 0zM5.5 11a6.5 6.5 0 0 0 13 0M12 17.5V21";

/** The signs of the video controls: paths of a line drawing of 24 by 24. */
export const signs = {
  play: "M8 5v14l11-7z",
  pause: "M9 5v14M15 5v14",
  stop: "M6 6h12v12H6z",
  sound: `${SPEAKER}M15.5 9a4.2 4.2 0 0 1 0 6M18 6.5a7.8 7.8 0 0 1 0 11`,
  mute: `${SPEAKER}M16 9.5l5 5M21 9.5l-5 5`,
  microphone: MICROPHONE,
  microphoneOff: `${MICROPHONE}M4 3l16 18`,
  camera: "M3 8h4l2-3h6l2 3h4v11H3zM8.5 13a3.5 3.5 0 1 0 7 0a3.5 3.5 0 1 0-7 0",
  enlarge: "M4 9V4h5M15 4h5v5M20 15v5h-5M9 20H4v-5",
  shrink: "M9 4v5H4M20 9h-5V4M15 20v-5h5M4 15h5v5",
  place: "M12 21c-4-4-7-7.5-7-11a7 7 0 0 1 14 0c0 3.5-3 7-7 11zM9.5 10a2.5 2.5 0 1 0 5 0a2.5 2.5 0 1 0-5 0",
  download: "M12 4v11M7 10.5l5 5 5-5M5 20h14",
  previous: "M15 5l-7 7 7 7",
  next: "M9 5l7 7-7 7",
} as const;
