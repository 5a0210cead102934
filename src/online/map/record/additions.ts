/*
 * Turns the additional items of a position record into the texts and numbers that are shown.
 * `writeAdditions` empties the fields and then lets each item write by the rule for its id, in the
 * order of the items, so a later one may replace what an earlier one wrote. Media messages number
 * their items in another member and have a smaller set of rules. Most texts are built by
 * formatters wrapped in `likeLast`, with words from the current catalogue.
 */
import dayjs from "dayjs";
import { twoDigits } from "../../kit/dates.ts";
import { currentCatalogue } from "../../texts/catalogue.ts";
import { type AdditionItem, type Additions, type GpsRecord, isSet, sent, setPositions } from "./gpsRecord.ts";
import { likeLast } from "./likeLast.ts";

/** Writes what an item's values say. */
type Rule = (to: Additions, values: number[], item: AdditionItem, record: GpsRecord) => void;

/**
 * Asks for the catalogue at each use, so that a language set after this module has loaded counts
 * too.
 */
const words = () => currentCatalogue().carTree;

/**
 * Items 21 and 22 both write `videoState`, where the later one wins, while `alarmVideo` keeps the
 * last text that isn't empty. Loss on channel 1 followed by no occlusion leaves `videoState` empty
 * and `alarmVideo` with the loss.
 */
function video(name: "alarmVideoLanguage" | "alarmVideo_"): Rule {
  // `video` runs while `rules` is being built, before `formatVideoChannels` has its value, so that
  // name may be used only inside the inner function.
  const format = likeLast((channels: number[]) => formatVideoChannels(words()[name], channels));
  return (to, channels) => {
    to.videoState = format(channels);
    if (to.videoState.length > 2) to.alarmVideo = to.videoState;
  };
}

/** What the items of the services' records mean, by their id. */
const rules: Record<number, Rule> = {
  // An item without values counts as 0 and still writes, which turns the empty mileage into 0.0.
  1(to, [tenths = 0]) {
    to.mileage = formatMileage(tenths);
  },
  3(to, [tenths = 0]) {
    to.recordSpeed = formatRecordSpeed(tenths);
  },
  21: video("alarmVideoLanguage"),
  22: video("alarmVideo_"),
  23(to, storages) {
    to.alarmDisk = formatDiskErrors(storages);
  },
  37(to, signals) {
    to.statusSignal = formatSignals(signals);
  },
  48(to, [value = 0]) {
    to.wifiNumber = formatWifiSignal(value);
  },
  49(to, [value = 0], _, record) {
    // The state's flag 1 tells whether the vehicle is located.
    to.gpsNumber = formatGnssSignal(value, isSet(record.stateInfo?.[1]));
  },
  234(to, parts) {
    to.sericeTime = normalizeDateTime(parts);
  },
  235(to, [tenths = 0]) {
    to.dayMileage = tenths / 10;
  },
  // Copies the driver's fields under their own names, except the type name that protobuf messages
  // carry.
  254(to, _, item) {
    const driver: object = (item.platform_extra ?? item.platformExtra)?.driver ?? {};
    Object.assign(to, Object.fromEntries(Object.entries(driver).filter(([name]) => name !== "$typeName")));
  },
};

/** The same for media messages, which carry fewer. */
const mediaRules: Record<number, Rule | undefined> = {
  // Media items carry this number in a member of its own instead of a list; 0 or none gives a
  // plain 0 without a decimal.
  1(to, _, { Additionalinfo1 }) {
    to.mileage = Additionalinfo1 ? (Additionalinfo1 / 10).toFixed(1) : "0";
  },
  234: rules[234],
  254: rules[254],
};

/**
 * Emptying comes first, as a field whose item is absent would otherwise keep an older value.
 */
export function writeAdditions(to: Additions, record: GpsRecord) {
  to.mileage = "";
  to.dayMileage = 0;
  to.recordSpeed = "0.00";
  to.videoState = "";
  to.alarmVideo = "";
  to.alarmDisk = "";
  to.statusSignal = "";
  to.wifiNumber = "";
  to.gpsNumber = "";
  to.sericeTime = "";
  for (const item of sent(record.additionInfo) ?? record.GPSAdditional ?? []) {
    // An `AdditionalID` other than 0 marks a media item. Ids without a rule are passed over, such
    // as 48 in a media message, which leaves `wifiNumber` empty.
    const rule = item.AdditionalID ? mediaRules[item.AdditionalID] : rules[item.gpsAdditionId ?? 0];
    rule?.(to, item.gpsAdditionCtn ?? item.Additionalinfo2 ?? [], item, record);
  }
}

const formatMileage = likeLast((tenths: number) => (tenths / 10).toFixed(1));
const formatRecordSpeed = likeLast((tenths: number) => (tenths / 10).toFixed(2));

/**
 * Each name follows a comma, and a position without a name leaves a lone comma. A text of at most
 * two characters counts as empty, which drops one or two such commas.
 */
const formatSignals = likeLast((signals: number[]) => {
  const names = setPositions(signals).map((position) => `,${words().statusSignalLang[position] ?? ""}`);
  return names.join("").length > 2 ? names.join("") : "";
});

/**
 * The array becomes text with commas between its numbers, as in (1,12).
 */
const numbered = (name: string | undefined, numbers: number[]) => (numbers.length ? `${name}(${numbers})` : "");

/**
 * Positions count from 0, channels from 1.
 */
const formatVideoChannels = (text: string, channels: number[]) =>
  numbered(
    text,
    setPositions(channels).map((position) => position + 1),
  );

const MAIN_STORAGES = 12;

/**
 * The first 12 entries are main storages and the rest backups, each kind numbered from 1: faults
 * at 0, 11 and 12 give main 1,12 and backup 1.
 */
const formatDiskErrors = likeLast((storages: number[]) => {
  const faulty = (some: number[]) => some.flatMap((fault, index) => (fault ? index + 1 : []));
  const [main, backup] = words().diskErrStr;
  const kinds = [
    numbered(main, faulty(storages.slice(0, MAIN_STORAGES))),
    numbered(backup, faulty(storages.slice(MAIN_STORAGES))),
  ];
  return kinds.filter(Boolean).join(currentCatalogue().punctuation.states);
});

const formatWifiSignal = likeLast((value: number) => {
  const grades = words().wifiLanguageMap;
  // Must come before the grades, as 99 and 100 would otherwise pass for strong. Below 10 is weak,
  // 10 to 19 middle.
  if (value === 0 || value === 99 || value === 100) return `${grades.GPS_WIFI_NOSIGNAL}(${value})`;
  if (value < 10) return `${grades.GPS_WIFI_SIGNALWEAK}(${value})`;
  return `${value < 20 ? grades.GPS_WIFI_SIGNALMIDDLE : grades.GPS_WIFI_SIGNALSTRONG}(${value})`;
});

/**
 * 0 gives no text; below 35 is bad, 35 to 40 weak, 41 to 45 middle, and more is strong.
 */
const formatGnssSignal = likeLast((value: number, isLocated: boolean) => {
  if (!value) return "";
  const { wifiLanguageMap: grades, locationStr } = words();
  const text = (grade: string) => `${locationStr[Number(isLocated)]} ${grade}(${value})`;
  if (value < 35) return text(grades.GPS_NOSIGNAL_BAD);
  if (value <= 40) return text(grades.GPS_SIGNAL_WEAK);
  return text(value <= 45 ? grades.GPS_SIGNAL_MIDDLE : grades.GPS_SIGNAL_STRONG);
});

/** Year, month, day, hour, minute and second as a text; what is too large rolls over. */
function normalizeDateTime(parts: number[]): string {
  // Records that follow each other share their minute, and building a local date takes long.
  const [year, month, day, hour, minute, second = Number.NaN] = parts;
  // Seconds from 60 on go into the minute: 23:59:60 on 31 December becomes 00:00:00 on 1 January.
  // A missing second makes the minute NaN, and so the whole date invalid.
  const start = formatMinute(year, month, day, hour, Number(minute) + Math.floor(second / 60));
  return start ? start + SECONDS[second % 60] : "Invalid Date";
}

const SECONDS = Array.from({ length: 60 }, (_, second) => `:${twoDigits(second)}`);

const formatMinute = likeLast((...[year, month, day, hour, minute]: (number | undefined)[]) => {
  // `Date` counts months from 0 and rolls over, so month 13 of 2024 is January 2025; a missing
  // part makes the date invalid.
  const date = dayjs(new Date(Number(year), Number(month) - 1, day, hour, minute));
  return date.isValid() ? date.format("YYYY-MM-DD HH:mm") : "";
});
