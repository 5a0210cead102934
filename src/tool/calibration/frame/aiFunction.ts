import { showToast } from "vant";
import { useRoute } from "vue-router";
import { getQueryString } from "../../startQuery.ts";
import { t } from "../../texts.ts";
import type { CalibFrame } from "./useCalibFrame.ts";

/** One slot of an "$AIINFO" reply, its camera counted from 0; undefined when it is missing or names no camera. */
function readSlot(fields: string[], place: number): { enabled: boolean; channel: number } | undefined {
  const [enable, channel = Number.NaN] = (fields[place] ?? "").split("*").map((part) => Number.parseInt(part, 10));
  return channel >= 0 ? { enabled: enable !== 0, channel } : undefined;
}

/** Whether a "$SYSTEMINFO" reply lists this AI function as running; undefined when it has no such list. */
export const isRunning = (fields: string[], name: string) => fields.at(-2)?.split("*")[1]?.includes(name);

/**
 * The AI function that a page calibrates, and its camera. `slots` has the place in "$AIINFO" for each word that a route
 * may name the page by; with one entry the word isn't read.
 */
export function useAiFunction(slots: Record<string, number>) {
  const { jump, calibStr } = useRoute().query;
  const words = Object.keys(slots);
  const named = jump === undefined ? getQueryString("param")?.split("@")[1] : String(calibStr);
  /** The key of `slots` that the page was opened for. */
  const word = words.length === 1 ? words[0] : words.find((known) => known === named);

  return {
    word,

    /** Takes an "$AIINFO" reply: shows the slot's camera, and gives whether its function is on. If not, it says so. */
    takeSlot(frame: CalibFrame, fields: string[]): boolean {
      const slot = readSlot(fields, slots[word ?? ""] ?? -1);
      if (slot) frame.showChannel(slot.channel);
      if (!slot?.enabled) showToast(t("adas.noSupport"));
      return Boolean(slot?.enabled);
    },

    /** Takes a "$SYSTEMINFO" reply: goes on with "$AIINFO" when this AI function runs, else says that it doesn't. */
    takeRunning(frame: CalibFrame, fields: string[], name: string): boolean {
      const runs = isRunning(fields, name);
      if (runs) frame.send("$AIINFO");
      else if (runs === false) showToast(t("dsm.noSupport"));
      else frame.mask(false);
      return Boolean(runs);
    },
  };
}
