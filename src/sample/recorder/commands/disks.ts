/*
 * Simulates three disks and their formatting. `$FORMAT` notes only the time of its start; the
 * other commands work out from that time and the clock what to show, so no timer runs and `disks`
 * itself stays unchanged.
 */
import type { Commands, Memory } from "../vehicle.ts";

const FORMAT_TIME = 5000;
const usage = { unformatted: 4, formatting: 5, overwriting: 9, recording: 10, normal: 11 };

const disks = [
  { name: "HDD", kind: 1, total: "931.5G", free: "12.4G", usage: usage.overwriting },
  { name: "SD1", kind: 2, total: "119.1G", free: "74.6G", usage: usage.normal },
  { name: "EXT", kind: 4, total: "59.5G", free: "0.0G", usage: usage.unformatted },
];

/** When each vehicle began to format a kind of disk. That is no parameter: neither file nor reset touches it. */
const formats = new WeakMap<Memory, Record<string, number>>();

/** 0 never formatted, 1 at work, 2 done. */
function formatState(memory: Memory, kind: number) {
  const start = formats.get(memory)?.[kind];
  if (start === undefined) return 0;
  // At exactly 5000 ms the work counts as done. The state stays 2 until the same kind is formatted
  // again.
  return Date.now() - start < FORMAT_TIME ? 1 : 2;
}

const disksNow = (memory: Memory) =>
  disks.map((disk) => {
    const state = formatState(memory, disk.kind);
    if (state === 0) return disk;
    if (state === 1) return { ...disk, usage: usage.formatting };
    // A formatted disk is empty. HDD goes from overwriting to recording, and the other two end as
    // normal, so EXT is then no longer reported as "DiskNoformat".
    return { ...disk, free: disk.total, usage: disk.usage === usage.overwriting ? usage.recording : usage.normal };
  });

export const commands: Commands = {
  $DISKMANAGE: {
    query(_, memory) {
      const records = disksNow(memory).map((disk) =>
        [disk.name, disk.usage === usage.unformatted ? "DiskNoformat" : "DiskNormal", disk.total, disk.free].join("*"),
      );
      return `$DISKMANAGE,${records};`;
    },
  },
  $DISKSTATUS: { query: (_, memory) => `$DISKSTATUS,${disksNow(memory).map((disk) => `${disk.name}*${disk.usage}`)};` },
  $FORMAT: {
    query([kind = ""], memory) {
      // Kinds 1, 2 and 4 pass. No time is noted for 3 and 5, so `$FORMATSTATUS` shows 0 for them.
      if (!disks.some((disk) => String(disk.kind) === kind)) return "$FORMAT,Fail;";
      // The spread keeps the times of the vehicle's other disks, while a repeated format of one
      // kind starts its time anew.
      formats.set(memory, { ...formats.get(memory), [kind]: Date.now() });
      return "$FORMAT,Success;";
    },
  },
  $FORMATSTATUS: { query: (_, memory) => `$FORMATSTATUS,${[1, 2, 3, 4, 5].map((kind) => formatState(memory, kind))};` },
};
