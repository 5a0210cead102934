import { parseCommand } from "../kit/command.ts";

/** Whether a disk in a "$DISKSTATUS" reply overwrites (9) or records (10). */
export const isRecording = (diskStatus: string) =>
  parseCommand(diskStatus).fields.some((disk) => ["9", "10"].includes(disk.split("*")[1] ?? ""));
