/*
 * Runs the benches named on the command line, or else all in the order of the map, one at a time.
 * It prints their lines and ends with exit code 1 if one of them missed. A bench has missed when
 * it throws or when one of its lines holds `MISSED`, which is the word that the limit writers put
 * into a figure.
 */
import { benchBsdDrag } from "./bsdDrag.ts";
import { benchDownload } from "./download.ts";
import { benchFrames } from "./frames.ts";
import { MISSED } from "./limits.ts";
import { benchLive } from "./live.ts";
import { benchMaps } from "./maps.ts";
import { benchOnlineVideo } from "./onlineVideo.ts";
import { benchPages } from "./pages.ts";
import { benchPlatform } from "./platform.ts";
import { benchShell } from "./shell.ts";
import { benchStreams } from "./streams.ts";
import { benchTree } from "./tree.ts";
import { benchVideo } from "./video.ts";
import { benchWaits } from "./waits.ts";
import { benchWeight } from "./weight.ts";

const benches = new Map([
  ["shell", benchShell],
  ["weight", benchWeight],
  ["pages", benchPages],
  ["waits", benchWaits],
  ["frames", benchFrames],
  ["streams", benchStreams],
  ["video", benchVideo],
  ["live", benchLive],
  ["download", benchDownload],
  ["bsdDrag", benchBsdDrag],
  ["platform", benchPlatform],
  ["tree", benchTree],
  ["maps", benchMaps],
  ["onlineVideo", benchOnlineVideo],
]);

const all = [...benches.keys()];
const named = process.argv.slice(2);
const failed: string[] = [];
for (const name of named.length ? named : all) {
  // An unknown name becomes a bench that rejects, so it is reported as missed while the other
  // names still run.
  const run = benches.get(name) ?? (() => Promise.reject(`There is no such bench, only ${all.join(", ")}`));
  // A failure turns into a line with `MISSED` in it, so the check below needs no case of its own
  // for it. The rejection above is a plain string without a stack and is printed as it is.
  const lines = await run().catch((error) => [`${name}: ${MISSED}. ${error?.stack ?? error}`]);
  for (const line of lines) console.log(line);
  if (lines.some((line) => line.includes(MISSED))) failed.push(name);
}
console.log(failed.length ? `Missed in: ${failed.join(", ")}` : "All figures are met.");
// A bench that broke off has left its browser and its product running.
process.exit(failed.length ? 1 : 0);
