import { atMost } from "./atMost.ts";

/** How long new streams wait for earlier stops, in ms. */
export const LONGEST_WAIT = 6000;

interface Stop {
  deviceId: string;
  /** None stand for all. */
  channels: number[];
  done: Promise<unknown>;
}

/**
 * The stops of streams that the platform may still have to get. A stop names only the vehicle and its channels, so one
 * that came late would end newer streams: those wait for it.
 */
export function streamStops() {
  const underWay = new Set<Stop>();

  return {
    add<Reply>(deviceId: string, channels: number[], done: Promise<Reply>): Promise<Reply> {
      const stop = { deviceId, channels, done };
      underWay.add(stop);
      const end = () => underWay.delete(stop);
      done.then(end, end);
      return done;
    },
    /** Those of these channels have arrived, or take too long. */
    async arrived(deviceId: string, channels: number[] = []) {
      const isMeant = (stop: Stop) =>
        stop.deviceId === deviceId &&
        (!channels.length || !stop.channels.length || stop.channels.some((channel) => channels.includes(channel)));
      const earlier = [...underWay].filter(isMeant).map(({ done }) => done);
      await atMost(LONGEST_WAIT, Promise.allSettled(earlier));
    },
  };
}
