import { atMost } from "./atMost.ts";

/** How long new streams wait for earlier stops, in ms. */
export const LONGEST_WAIT = 6000;
/** Before a stop that the platform didn't get is sent again, and how long that goes on. */
const PAUSE = 2000;
const LONGEST_LOSS = 300_000;

interface Stop {
  deviceId: string;
  /** None stand for all. */
  channels: number[];
  done: Promise<void>;
}

/**
 * The stops of streams that the platform has still to get: until then a vehicle sends for nobody. They name only the
 * vehicle and its channels, so one that came late would end newer streams. Those wait for it, and then take its place.
 */
export function streamStops() {
  const underWay = new Set<Stop>();

  return {
    /** Sends a stop until it has arrived. `send` gives whether the platform has answered. */
    send(deviceId: string, channels: number[], send: () => Promise<boolean>): Promise<void> {
      const start = performance.now();
      async function insist() {
        while (!(await send().catch(() => false)) && performance.now() - start < LONGEST_LOSS) {
          await new Promise((resolve) => setTimeout(resolve, PAUSE));
          if (!underWay.has(stop)) return;
        }
        underWay.delete(stop);
      }
      const stop: Stop = { deviceId, channels, done: insist() };
      underWay.add(stop);
      return stop.done;
    },

    /** For new streams of these channels: ends when the stops have arrived or, after a while, are given up. */
    async arrived(deviceId: string, channels: number[] = []) {
      const isMeant = (stop: Stop) =>
        stop.deviceId === deviceId &&
        (!channels.length || !stop.channels.length || stop.channels.some((channel) => channels.includes(channel)));
      const earlier = [...underWay].filter(isMeant);
      await atMost(LONGEST_WAIT, Promise.all(earlier.map(({ done }) => done)));
      for (const stop of earlier) underWay.delete(stop);
    },
  };
}
