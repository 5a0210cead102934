import { setting } from "../kit/command.ts";

export const MAIN = "1";
export const SUB = "2";
export const NEITHER = "-1";

export interface Medium {
  name: string;
  /** The stream that records onto it. */
  choice: string;
}

type Flags = [main: boolean, sub: boolean];

export interface Storage {
  media: Medium[];
  /** Whether a stream overwrites its oldest recordings. */
  coverInfoChecked: Flags;
}

/** A reply without the flags of the loop leaves them as they were. */
export function readStorage(fields: string[], coverInfoChecked: Flags = [false, false]): Storage | undefined {
  if (!fields.some(Boolean)) return undefined;
  const storage: Storage = { media: [], coverInfoChecked };
  for (const field of fields.filter(Boolean)) {
    const [name = "", ...flags] = field.split("*");
    const [main, sub] = flags.map((flag) => Number(flag) !== 0);
    if (main === undefined || sub === undefined) return undefined;
    if (field.includes("CIRCLE")) storage.coverInfoChecked = [main, sub];
    else storage.media.push({ name, choice: main ? MAIN : sub ? SUB : NEITHER });
  }
  return storage;
}

/** The slots of old firmware, each with the names of the media that fill it. */
const allDevice = ["HDD/HDD1", "HDD2", "SD/SD1", "SD2", "EXT"];
const LAST_POSITIONAL_VERSION = 3.011;

const getHideSession = (media: Medium[], slot: string) => media.findLast(({ name }) => slot.split("/").includes(name));
const flagsOf = (medium?: Medium): Flags => [medium?.choice === MAIN, medium?.choice === SUB];

export function storageSetting({ media, coverInfoChecked }: Storage, version: number) {
  if (version > LAST_POSITIONAL_VERSION)
    return setting("$STORAGE", [
      ["CIRCLE", ...coverInfoChecked],
      ...media.map((medium) => [medium.name, ...flagsOf(medium)]),
      "",
    ]);
  const slots = [coverInfoChecked, ...allDevice.map((slot) => flagsOf(getHideSession(media, slot)))];
  return setting("$STORAGE", [...slots.map(([main]) => main), ...slots.map(([, sub]) => sub)]);
}
