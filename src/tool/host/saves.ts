import { getWsConnected, isRemote, postAN } from "./postAN.ts";

/** The settings of one press, each at once or after its time in ms. */
export type Settings = (string | [command: string, atMs: number])[];

/** Hears how a Save ended; the platform adds its result code to a failure. */
export type Told = (ok: boolean, code?: number) => void;

interface Save {
  /** The results that are still to come. */
  open: number;
  hasFailed: boolean;
  timer: ReturnType<typeof setTimeout>;
  /** Missing for a setting that the user knows nothing of: nobody waits for it. */
  tell?: Told;
}

/** How long the recorder may take for its results before a Save counts as failed. */
const patience = 10_000;

/**
 * The Saves under way, the oldest first. They outlive their pages: results carry no id but come in order, so each
 * belongs to the oldest Save, and what was sent from a page that was left is still told.
 */
const underWay: Save[] = [];
/** Those who wait until all has been told, and whether anything failed meanwhile. */
let waiting: ((ok: boolean) => void)[] = [];
let hasFailure = false;

const isTelling = () => underWay.some(({ tell }) => tell);

function end(save: Save) {
  clearTimeout(save.timer);
  underWay.splice(underWay.indexOf(save), 1);
  if (isTelling()) return;
  for (const tell of waiting) tell(!hasFailure);
  waiting = [];
  hasFailure = false;
}

/**
 * Awaits the results of settings that leave now; `tell` hears once how they ended. False on a connection that is known
 * to be down: there they would be lost, so nothing should leave, and `tell` has heard so.
 */
export function expectResults(open: number, tell?: Told, ms = patience): boolean {
  if (tell && isRemote() && !getWsConnected()) {
    tell(false);
    return false;
  }
  const save: Save = { open, hasFailed: false, timer: setTimeout(giveUp, ms), tell };
  underWay.push(save);
  return true;

  function giveUp() {
    hasFailure ||= tell !== undefined;
    end(save);
    if (!save.hasFailed) tell?.(false);
  }
}

/** Sends the settings of a Save; `tell` hears once how it ended. */
export function sendSave(settings: Settings, tell: Told) {
  const timed = settings.map((entry): [string, number] => (typeof entry === "string" ? [entry, 0] : entry));
  const lastAt = Math.max(...timed.map(([, atMs]) => atMs));
  if (!expectResults(settings.length, tell, patience + lastAt)) return;
  for (const [command, atMs] of timed) {
    if (atMs === 0) postAN.ANsendSetting(command);
    else setTimeout(() => postAN.ANsendSetting(command), atMs);
  }
}

/** Gives a result to the Save that it belongs to. False when none is under way. */
export function takeResult(ok: boolean, code?: number): boolean {
  const [save] = underWay;
  if (!save) return false;
  save.open--;
  // A failure is told at once and once, a success by the last result.
  const isNews = !save.hasFailed && (!ok || save.open === 0);
  save.hasFailed ||= !ok;
  hasFailure ||= !ok && save.tell !== undefined;
  if (save.open === 0) end(save);
  if (isNews) save.tell?.(ok, code); // which may send the next one
  return true;
}

/** Waits for the results of all Saves under way; false when one has failed. Undefined when there is none. */
export const whenTold = () => (isTelling() ? new Promise<boolean>((resolve) => waiting.push(resolve)) : undefined);
