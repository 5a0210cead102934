/*
 * Puts a record's state flags into words and picks the icon of its vehicle. A flag's position in
 * the list is its meaning, and the same position indexes the names in the catalogue. The status
 * text joins ignition, signals and details in the manner of the language, while the icon follows
 * from separate device fields of the record.
 */
import { currentCatalogue } from "../../texts/catalogue.ts";
import { carStateIcons } from "../pictures.ts";
import { type Flag, type GpsRecord, isSet, sent } from "./gpsRecord.ts";
import { likeLast } from "./likeLast.ts";

/** Positions in a record's list of states. */
export const STATE = { ignition: 0, located: 1, south: 2, west: 3, fullLoad: 8, loaded: 9 };
const CIRCUITS = [10, 11, 12];
const DOORS = [13, 14, 15, 16];

/**
 * Keeps the order of positions, and drops a set flag for which the catalogue has no name.
 */
const labels = (states: Flag[], positions: number[], names: readonly string[]) =>
  positions.filter((position) => isSet(states[position]) && names[position]).map((position) => names[position]);

/** The load, cut circuits and open doors. */
function details(states: Flag[]) {
  const { deviceStatusLang, stateArrayClose, stateArrayOpen } = currentCatalogue().carTree;
  // Position 9 decides whether a load is named at all, and position 8 only which one: both set
  // gives entry 3, 9 alone entry 1, 8 alone nothing.
  const load = isSet(states[STATE.loaded]) ? [deviceStatusLang[isSet(states[STATE.fullLoad]) ? 3 : 1]] : [];
  return [...load, ...labels(states, CIRCUITS, stateArrayClose), ...labels(states, DOORS, stateArrayOpen)];
}

/** In Chinese the details stand side by side; elsewhere a comma parts all states. */
function sentence(state: string, signals: string[], details: (string | undefined)[]): string {
  const comma = currentCatalogue().punctuation.states;
  if (!comma) return [state, ...signals, details.join("")].join(" ");
  // Signals arrive as one comma-separated text, so they are split to get the language's own comma.
  // Empty ones are dropped, lest two commas meet.
  return [state, ...signals.flatMap((names) => names.split(",")), ...details].filter(Boolean).join(comma);
}

export const formatStateText = likeLast((states: Flag[], isMedia: boolean, signals: string, heading?: string) => {
  const { onffStr, statusLang } = currentCatalogue().carTree;
  const [on, off] = onffStr;
  if (!states.length) return "";
  if (isSet(states[STATE.ignition])) return isMedia ? on : sentence(on, [signals], details(states));
  // With the ignition off, details appear only for media records, and not for those whose heading
  // is sent as zero. An absent heading doesn't count as zero.
  return !isMedia || (heading && Number(heading) === 0) ? off : sentence(statusLang[5], [], details(states));
});

export const formatDoorStates = likeLast((states: Flag[]) =>
  labels(states, DOORS, currentCatalogue().carTree.stateArrayOpen).join(" | "),
);

/**
 * The first match wins: offline hides all else, and low power hides an alarm.
 */
export function stateIcon(record: GpsRecord): string {
  if (!isSet(record.deviceState)) return carStateIcons.offlineIcon;
  if (isSet(record.deviceLowPower)) return carStateIcons.lowPowerIcon;
  if (isSet(record.deviceInAlarm)) return carStateIcons.alarmIcon;
  const isLost = sent(record.State) ? Number(record.deviceAccState) === 0 : !isSet(record.deviceIsLocated);
  return isLost ? carStateIcons.unlocatedIcon : carStateIcons.onlineIcon;
}
