import { isOn, setting } from "../../kit/command.ts";
import { byteChange, decimalToBinary } from "../../kit/masks.ts";

export const DELAYED = "1";
export const NO_SHUTDOWN = "0";

/** Times are "HH:MM". */
export interface Slot {
  number: string;
  enabled: boolean;
  onTime: string;
  duration: string;
}

export interface Shutdown {
  mode: string;
  delay: string;
  hibernates: boolean;
  /** Between position reports, in seconds. */
  interval: string;
  hasTimer: boolean;
  /** From 0, Monday. */
  days: number[];
  slots: Slot[];
  /** False for a reply that ended early: it is shown, but Save would write blanks for the rest. */
  isWhole: boolean;
}

function readSlot(field: string): Slot {
  const [number = "", enabled, onTime = "", duration = ""] = field.split("*");
  return { number, enabled: isOn(enabled), onTime, duration };
}

export function readShutdown(fields: string[]): Shutdown {
  const [mode = "", delay = "", hibernates, interval = "", hasTimer, mask = "", ...slots] = fields;
  return {
    mode,
    delay,
    hibernates: isOn(hibernates),
    interval,
    hasTimer: isOn(hasTimer),
    days: decimalToBinary(mask, "CheckboxGroup"),
    slots: slots.filter(Boolean).map(readSlot),
    isWhole: fields.length >= 6,
  };
}

export function shutdownSetting({ mode, delay, hibernates, interval, hasTimer, days, slots, isWhole }: Shutdown) {
  if (!isWhole) return null;
  const records = slots.map(({ number, enabled, onTime, duration }) => [number, enabled, onTime, duration]);
  const head = [mode, delay, hibernates && mode !== NO_SHUTDOWN, interval, hasTimer, byteChange(days, 8)];
  return setting("$SHUTDOWNV3", [...head, ...(records.length > 0 ? records : [""])]);
}

/** The recorder stays on for five minutes at least. */
export const allowedDuration = (picked: string) => (picked < "00:05" ? "00:05" : picked);
