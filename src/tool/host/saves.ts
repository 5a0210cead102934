import { getWsConnected, isRemote, postAN } from "./postAN.ts";

/** The settings of one press, each at once or after its time in ms. */
export type Settings = (string | [command: string, atMs: number])[];

/** Hears how a Save ended; the platform adds its result code to a failure. */
export type Told = (ok: boolean, code?: number) => void;

interface Save {
  /** The results that are still to come. */
  open: number;
  timer: ReturnType<typeof setTimeout>;
  /** Until it has heard how the Save ended. */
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

const isUntold = ({ tell }: Save) => tell !== undefined;

function end(save: Save) {
  clearTimeout(save.timer);
  underWay.splice(underWay.indexOf(save), 1);
}

/** Tells how a Save ended, once. */
function settle(save: Save, ok: boolean, code?: number) {
  const { tell } = save;
  if (!tell) return;
  save.tell = undefined;
  hasFailure ||= !ok;
  if (!underWay.some(isUntold)) {
    for (const hear of waiting) hear(!hasFailure);
    waiting = [];
  }
  tell(ok, code); // which may send the next one
}

/**
 * Awaits the results of settings that leave now; `tell` hears once how they ended, and is left out when nobody needs to.
 * False on a connection that is known to be down: there they would be lost, so nothing should leave, and `tell` has
 * heard so.
 */
export function expectResults(open: number, tell?: Told, ms = patience): boolean {
  if (isRemote() && !getWsConnected()) {
    tell?.(false);
    return false;
  }
  const save: Save = { open, timer: setTimeout(giveUp, ms), tell };
  underWay.push(save);
  return true;

  function giveUp() {
    end(save);
    settle(save, false);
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
  if (save.open === 0) end(save);
  // A failure is told at once, a success by the last result.
  if (!ok || save.open === 0) settle(save, ok, code);
  return true;
}

/** Waits until all Saves under way are told; false when one has failed meanwhile. Undefined when there is none. */
export function whenTold(): Promise<boolean> | undefined {
  if (!underWay.some(isUntold)) return;
  if (waiting.length === 0) hasFailure = false;
  return new Promise((resolve) => waiting.push(resolve));
}
