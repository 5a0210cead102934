import { atMost } from "./atMost.ts";

/** How long new streams wait for earlier stops, in ms. */
export const LONGEST_WAIT = 6000;
/** How long a user waits for a stop, in ms. */
export const STOP_TIME = 3000;
/** Before a stop that the platform didn't get is sent again, and how long that goes on. */
const PAUSE = 1000;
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

  const stopsOf = (deviceId: string, channels: number[]) =>
    [...underWay].filter(
      (stop) =>
        stop.deviceId === deviceId &&
        (!channels.length || !stop.channels.length || stop.channels.some((channel) => channels.includes(channel))),
    );

  return {
    /**
     * Sends a stop until it has arrived. `send` gives whether it has, and doesn't try again by itself. Where it has to wait
     * first, it asks whether the stop is still due. Who leaves waits until it was `tried`, and who goes on with the vehicle
     * until it has `arrived`, but no longer than `STOP_TIME`.
     */
    send(deviceId: string, channels: number[], send: (isDue: () => boolean) => Promise<boolean>) {
      const stop: Stop = { deviceId, channels, done: Promise.resolve() };
      underWay.add(stop);
      const isDue = () => underWay.has(stop);
      const first = send(isDue).catch(() => false);
      async function insist() {
        let hasArrived = await first;
        while (!hasArrived) {
          await new Promise((resolve) => setTimeout(resolve, PAUSE));
          hasArrived = !isDue() || (await send(isDue).catch(() => false));
        }
      }
      stop.done = atMost(LONGEST_LOSS, insist()).then(() => void underWay.delete(stop));
      return { tried: atMost(STOP_TIME, first), arrived: stop.done };
    },

    /** For new streams of these channels: ends when the stops have arrived or, after a while, are given up. */
    async arrived(deviceId: string, channels: number[] = []) {
      const earlier = stopsOf(deviceId, channels);
      await atMost(LONGEST_WAIT, Promise.all(earlier.map(({ done }) => done)));
      for (const stop of earlier) underWay.delete(stop);
    },

    giveUp(deviceId: string, channels: number[] = []) {
      for (const stop of stopsOf(deviceId, channels)) underWay.delete(stop);
    },
  };
}
