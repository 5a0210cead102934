import { shallowReactive } from "vue";
import { onLogin } from "../host/postAN.ts";

/** Runs something after some time in ms, unless the returned function is called. */
type Timer = (ms: number, run: () => void) => () => void;

/** How long the recorder may take to answer before the page says that it doesn't. */
export const patience = 10_000;
/**
 * How long a form waits, after the last sign of the recorder, for a reply that some firmware never gives: a line that
 * takes three seconds still brings it.
 */
const optionalPatience = 3500;

/** As `later`, for an answer: counted from when queries leave, which on a platform wait for the login. */
export function sinceAsked(later: Timer): Timer {
  return (ms, run) => {
    const forget = onLogin(() => {
      stop();
      stop = later(ms, run);
    });
    let stop = later(forget ? ms + patience : ms, () => {
      forget?.();
      run();
    });
    return () => {
      forget?.();
      stop();
    };
  };
}

/** The replies that are still to come, by command name. `tellSilence` runs when one stays out that isn't optional. */
export function replyWaits(later: Timer, mayStayOut: (name: string) => boolean, tellSilence: () => void) {
  /** Each with what ends the wait for it. */
  const waits = shallowReactive(new Map<string, () => void>());
  const giveUp = (name: string) => () => waits.delete(name);

  function end() {
    for (const stop of waits.values()) stop();
    waits.clear();
  }

  return {
    has: (name: string) => waits.has(name),
    names: () => [...waits.keys()],
    end,

    /** Waits for the reply to a query that leaves in so many ms. */
    begin(name: string, inMs: number, isOptional: boolean) {
      if (waits.has(name)) return;
      const missed = () => {
        end();
        tellSilence();
      };
      const time = inMs + (isOptional ? optionalPatience : patience);
      waits.set(name, sinceAsked(later)(time, isOptional ? giveUp(name) : missed));
    },

    /** A reply has come. As the recorder has just answered, those that may stay out get their time anew. */
    take(name: string) {
      waits.get(name)?.();
      waits.delete(name);
      for (const [other, stop] of waits) {
        if (!mayStayOut(other)) continue;
        stop();
        waits.set(other, later(optionalPatience, giveUp(other)));
      }
    },
  };
}
