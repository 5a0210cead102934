import { shallowReactive } from "vue";
import { PATIENCE } from "../../protocol/recorder/ledger.ts";
import { sinceAsked, type Timer } from "../host/sinceAsked.ts";

/**
 * How long a form waits, after the last sign of the recorder, for a reply that some firmware never gives: a line that
 * takes three seconds still brings it.
 */
const optionalPatience = 3500;

/** The replies that are still to come, by command name. `tellSilence` runs when one stays out that isn't optional. */
export function replyWaits(later: Timer, optional: readonly string[], tellSilence: () => void) {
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
    begin(name: string, inMs: number) {
      if (waits.has(name)) return;
      const isOptional = optional.includes(name);
      const missed = () => {
        end();
        tellSilence();
      };
      const time = inMs + (isOptional ? optionalPatience : PATIENCE);
      waits.set(name, sinceAsked(later)(time, isOptional ? giveUp(name) : missed));
    },

    /** A reply has come. As the recorder has just answered, those that may stay out get their time anew. */
    take(name: string) {
      waits.get(name)?.();
      waits.delete(name);
      for (const [other, stop] of waits) {
        if (!optional.includes(other)) continue;
        stop();
        waits.set(other, later(optionalPatience, giveUp(other)));
      }
    },
  };
}
