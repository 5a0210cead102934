import { parseCommand } from "../kit/command.ts";
import { convertToBinary } from "../kit/masks.ts";

/** The event names of the inputs in an "$IOINFO" reply whose bits are set. */
export function activeEvents(ioInfo: string, mask: string): string[] {
  const active = convertToBinary(mask);
  const [, ...inputs] = parseCommand(ioInfo).fields;
  return inputs.flatMap((input, index) => (active.includes(index + 1) ? (input.split("~")[4] ?? "") : []));
}

/** Whether a disk in a "$DISKSTATUS" reply overwrites (9) or records (10). */
export const isRecording = (diskStatus: string) =>
  parseCommand(diskStatus).fields.some((disk) => ["9", "10"].includes(disk.split("*")[1] ?? ""));
