import { PAGE_SIZE } from "./channels.ts";

/** A channel, counted from 1, and the index of its group. */
export interface ChannelEntry {
  ch: number;
  flag: number;
}

/** Groups of four in the given order; the last is filled with the numbers that follow the last channel. */
export function groupArray(channels: readonly number[]): ChannelEntry[] {
  const last = channels.at(-1) ?? 0;
  return Array.from({ length: Math.ceil(channels.length / PAGE_SIZE) * PAGE_SIZE }, (_, index) => ({
    ch: channels[index] ?? last + 1 + index - channels.length,
    flag: Math.floor(index / PAGE_SIZE),
  }));
}

export const groupLabel = (group: number) => `${group * PAGE_SIZE + 1}-${(group + 1) * PAGE_SIZE}`;

const threshold = 50;

/** -1 for the one before, 1 for the next, 0 for no swipe. A turned page is swiped along the screen's height. */
export function swipeStep(dx: number, dy: number, isTurned: boolean): number {
  const travel = isTurned ? dy : Math.abs(dx) > Math.abs(dy) ? dx : 0;
  return Math.abs(travel) > threshold ? -Math.sign(travel) : 0;
}
