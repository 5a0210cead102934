import { areWholeNumbers } from "../fields.ts";
import type { Command, Commands } from "../vehicle.ts";

/** The bitrate of the best quality at 25 pictures a second, by resolution code. */
const topBitrates = [1536, 768, 384, 2048, 1024, 4096, 6144, 4096, 2048, 4096];

/** One for each of the six qualities. */
const bitratesFor = (resolution: string, frameRate: string) =>
  [1, 2, 3, 4, 6, 8].map((eighths) => {
    const full = ((topBitrates[Number(resolution)] ?? 0) * eighths) / 8;
    return Math.round((full * (25 + Number(frameRate))) / 50 / 8) * 8;
  });

/** A stream's channels, whose limits follow from what is set, and the bitrates for other settings. */
function stream(name: string, bitrateName: string, resolutions: string, records: string[]): Record<string, Command> {
  return {
    [name]: {
      record: `${name},${records};`,
      query(_, memory) {
        const channels = memory.fields(name).map((record) => {
          const [, , , resolution = "", frameRate = ""] = record.split("~");
          const bitrates = bitratesFor(resolution, frameRate).join("*");
          const limits = [resolutions, "5*10*15*20*25", "0*1", bitrates, "0*1*2*3*4*5", "0*2"];
          return `${record.replaceAll("~", "#")}:${limits.join("@@")}`;
        });
        return `${name},${channels};`;
      },
      /** Any number of channels, each known by its first value. */
      set(changed, memory) {
        const all = memory.fields(name);
        for (const record of changed) {
          const values = record.split("~");
          const place = all.findIndex((held) => held.startsWith(`${values[0]}~`));
          if (place < 0 || !areWholeNumbers(values, 9)) return false;
          all[place] = record;
        }
        memory.write(name, all);
        return true;
      },
    },
    [bitrateName]: {
      query: ([channel, resolution = "", frameRate = ""]) =>
        `${bitrateName},${channel},${bitratesFor(resolution, frameRate).join("*")},4;`,
    },
  };
}

export const commands: Commands = {
  ...stream("$MAINRECORDV3", "$MAINBITRATE", "0*3*5*6", [
    "1~1~1~6~25~0~3072~3~2",
    "2~1~1~6~25~0~3072~3~2",
    "3~1~0~5~25~1~2048~3~2",
    "4~1~0~5~25~1~2048~3~0",
  ]),
  ...stream(
    "$SUBRECORDV3",
    "$SUBBITRATE",
    "0*1*2*4",
    [1, 2, 3, 4].map((channel) => `${channel}~1~0~1~25~0~384~3~0`),
  ),
  /** Gigabytes per hour; a variable bitrate stays a fifth below its limit. */
  $RECORDNOTE: {
    query: ([type, bitrate]) =>
      `$RECORDNOTE,${(((Number(bitrate) * 3600) / 8 / 1024 ** 2) * (type === "1" ? 0.8 : 1)).toFixed(2)};`,
  },
  $STORAGE: {
    record: "$STORAGE,CIRCLE*1*1,HDD1*1*0,SD1*0*1,EXT*0*0;",
    set(fields, memory) {
      const parts = fields.filter(Boolean);
      if (!parts.every((part) => /^\w+\*[01]\*[01]$/.test(part))) return false;
      memory.write("$STORAGE", parts);
      return true;
    },
  },
  $AUDIOSETV3: {
    record: "$AUDIOSETV3,6,7,6,3,8,0456,1234;",
    /** What it offers stays, and so does a speech volume that isn't given. */
    set(fields, memory) {
      if (!areWholeNumbers(fields, 5) && !areWholeNumbers(fields, 4)) return false;
      memory.write("$AUDIOSETV3", [...fields, ...memory.fields("$AUDIOSETV3").slice(fields.length)]);
      return true;
    },
  },
  $AUDIOSWITCH: "$AUDIOSWITCH,1;",
  $MLK530: "$MLK530,80,1;",
  $GPSINTERVAL: "$GPSINTERVAL,30,300,30,5;",
};
