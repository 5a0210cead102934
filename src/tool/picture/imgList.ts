import { signs } from "../../ui/signs.ts";

/** The signs of the recorder's video pages. */
export const imgList = {
  fullImage: signs.enlarge,
  audio: signs.sound,
  mute1: signs.mute,
  play: signs.play,
  pause: signs.pause,
  prev: signs.previous,
  next: signs.next,
};
