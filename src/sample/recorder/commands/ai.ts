/*
 * Hands the JSON of a command to the AI function that the command names. The functions are
 * collected from the neighbouring files once, when the module loads. An unknown name or broken
 * JSON leaves a query without a reply and has a setting refused.
 */
import { type Algorithms, parseValues } from "../algorithms.ts";
import type { Commands } from "../vehicle.ts";

/** The camera of each AI function, counted from 0, in the order of the reply. */
const cameras = { DSM1: 1, DSM2: 1, ADAS: 0, BSD1: 2, BSD2: 3, BSD3: 2, BSD4: 3, CMS: 3, OM: 1 };

const files = import.meta.glob<{ algorithms?: Algorithms }>(["./*.ts", "!./*.test.ts"], { eager: true });
/**
 * Files without the export add nothing. If two files used one name, the later entry would replace
 * the earlier.
 */
const algorithms = new Map(Object.values(files).flatMap((file) => Object.entries(file.algorithms ?? {})));

export const commands: Commands = {
  $AIINFO: `$AIINFO,${Object.values(cameras).map((camera) => `1*${camera}`)};`,
  $GPSSIMUSPEED: "$GPSSIMUSPEED,0;",
  $ALGPARAMGET: {
    query([name = "", ...json], memory) {
      // The commas inside the JSON have split it into several fields, which `parseValues` joins
      // again.
      const asked = parseValues(json);
      const values = asked && algorithms.get(name)?.get(asked, memory);
      return values ? `$ALGPARAMGET,${name},${JSON.stringify(values)};` : null;
    },
  },
  $ALGPARAMSET: {
    set([name = "", ...json], memory) {
      const values = parseValues(json);
      return Boolean(values && algorithms.get(name)?.set(values, memory));
    },
  },
};
