import type { PlayerHandle } from "../player/streamPlayer.ts";

/** One camera of the vehicle, and the state of its tile. */
export interface ChannelEntry {
  /** Counted from 1. */
  channel: number;
  /** Its player has shown a picture. */
  playOrPause: boolean;
  error: boolean;
  loading: boolean;
  /** True while the channel's sound is on. */
  muted: boolean;
  /** Its intercom is on. */
  speakerOn: boolean;
  /** By the user. */
  closed: boolean;
  /** It is being closed or opened again. */
  toggling: boolean;
  playUrl?: string;
  player?: PlayerHandle;
}

export const PAGE_SIZE = 4;

export const newEntry = (channel: number): ChannelEntry => ({
  channel,
  playOrPause: false,
  error: false,
  loading: true,
  muted: false,
  speakerOn: false,
  closed: false,
  toggling: false,
});

export const isDark = ({ closed, error }: ChannelEntry) => closed || error;

export const videoOf = ({ channel }: ChannelEntry) =>
  document.getElementById(`play${channel}`) as HTMLVideoElement | null;
