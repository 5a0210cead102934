import { lostLetter } from "../../protocol/recorder/gbk.ts";
import { Ledger, LOST, PATIENCE } from "../../protocol/recorder/ledger.ts";
import { isOnWifi } from "../startQuery.ts";
import { getWsConnected, isRemote, postAN } from "./postAN.ts";

/** What a page takes of the answers while it is shown. */
export interface Listener {
  reply(text: string): void;
  /** A result that nobody has asked for. */
  result(ok: boolean, code?: number): void;
  /** The platform has refused a question. */
  refused?(code: number): void;
}

/** Hears how a Save ended; the platform adds its result code to a failure. */
export type Told = (ok: boolean, code?: number) => void;

interface Save {
  /** The results that are still to come. */
  open: number;
  /** Until it has heard how the Save ended. */
  tell?: Told;
  /** It has been told as failed, as its results stayed out: from then on only a success is news. */
  isGivenUp?: boolean;
}

/** What the recorder owes to the pages. Saves outlive theirs, so what was sent from one that was left is still told. */
export const ledger = new Ledger<Listener, Save>();
/** The Saves that nobody has heard of yet. */
const untold = new Set<Save>();
/** Those who wait until all has been told, and whether anything failed meanwhile. */
let waiting: ((ok: boolean) => void)[] = [];
let hasFailure = false;

/** Gives whoever is to hear now how a Save ended, which is told once. */
function settle(save: Save, ok: boolean): Told | undefined {
  const { tell } = save;
  if (!tell) return;
  save.tell = undefined;
  untold.delete(save);
  hasFailure ||= !ok;
  if (untold.size === 0) {
    for (const hear of waiting) hear(!hasFailure);
    waiting = [];
  }
  return tell;
}

/** Undefined on a connection that is known to be down: there results would be lost, so nothing should leave. */
function begin(open: number, tell: Told | undefined, ms: number) {
  if (isRemote() && !getWsConnected()) return void tell?.(false);
  const save: Save = { open, tell };
  if (tell) untold.add(save);
  const end = (ok: boolean) => {
    clearTimeout(timer);
    ledger.giveUp(save);
    return settle(save, ok);
  };
  const timer = setTimeout(() => {
    const hears = end(false);
    hears?.(false);
    save.tell = hears;
    save.isGivenUp = true;
  }, ms);
  return { save, end };
}

/**
 * Awaits the result of a setting that leaves now; `tell` hears once how it ended, and is left out when nobody needs to.
 * Gives the function for who learns in another way that it was taken: then nobody is told. Undefined where nothing
 * should leave, of which `tell` has heard.
 */
export function expectResult(tell?: Told, ms = PATIENCE): (() => void) | undefined {
  const begun = begin(1, tell, ms);
  if (!begun) return;
  ledger.set("", begun.save);
  return () => begun.end(true);
}

/** Sends the settings of a Save; `tell` hears once how it ended. */
export function sendSave(settings: string[], tell: Told) {
  // The host would refuse these at once, which would count for an older Save that still waits.
  if (isOnWifi() && settings.some(lostLetter)) return tell(false);
  const begun = begin(settings.length, tell, PATIENCE);
  if (!begun) return;
  for (const command of settings) {
    ledger.set(command, begun.save);
    postAN.ANsendSetting(command);
  }
}

/** Gives those who are to hear of a result: nobody while its Save goes on. Undefined when it belongs to none. */
export function takeResult(ok: boolean, code?: number): Told[] | undefined {
  const save = ledger.result()?.asker;
  // What is lost was sent by a Save. Over Wi-Fi it may have left so late that nothing was expected any more.
  if (!save) return code === LOST ? [] : undefined;
  save.open--;
  if (!ok && save.isGivenUp) save.tell = undefined;
  // A failure is told at once, a success by the last result.
  const tell = !ok || save.open === 0 ? settle(save, ok) : undefined;
  return tell ? [tell] : [];
}

/** Waits until all Saves under way are told; false when one has failed meanwhile. Undefined when there is none. */
export function whenTold(): Promise<boolean> | undefined {
  if (untold.size === 0) return;
  if (waiting.length === 0) hasFailure = false;
  return new Promise((resolve) => waiting.push(resolve));
}
