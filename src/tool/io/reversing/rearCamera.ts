import { isOn, setting } from "../../kit/command.ts";

export interface RearCamera {
  enable: boolean;
  /** Counted from 1. */
  channel: string;
  /** The input that switches to the camera, counted from 0. */
  trigger: string;
  /** "0" always off, "1" always on. */
  videoOutput: string;
  /** In seconds. */
  waitingTime: string;
  further: string[];
}

export const waitingTimes = [30, 60, 120, 300];

export function readRearCamera(fields: readonly string[]): RearCamera | null {
  const [enable, channel = "", trigger = "", videoOutput = "", waitingTime, ...further] = fields;
  return waitingTime === undefined
    ? null
    : { enable: isOn(enable), channel, trigger, videoOutput, waitingTime, further };
}

export const rearCameraSetting = ({ enable, channel, trigger, videoOutput, waitingTime, further }: RearCamera) =>
  setting("$REARCAMERA", [enable, channel, trigger, videoOutput, waitingTime, ...further]);
