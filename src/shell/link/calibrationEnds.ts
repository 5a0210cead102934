import { session } from "../storage/storage.ts";

const stored = "calibratingCameras";
const endOf = (camera: string) => `$BSDCALIBMODE,0,${camera}`;
const readMode = (setting: string) => /^\$BSDCALIBMODE,(\d+),(\d+)$/.exec(setting)?.slice(1) ?? [];

/**
 * Sees to it that a recorder leaves the blind-spot calibration that the device tool has begun, as it doesn't by itself.
 * An end that was lost with its link is sent on each new one until it has been answered, also by a later start of the
 * shell.
 */
export class CalibrationEnds {
  /** The cameras that the recorder may still have in this mode. */
  private readonly owed = new Set(session.list<string>(stored));
  /** Those of them that the tool is calibrating now. */
  private readonly inUse = new Set<string>();

  sent(setting: string) {
    const [mode, camera] = readMode(setting);
    if (!camera) return;
    if (mode === "0") return void this.inUse.delete(camera);
    this.inUse.add(camera);
    this.note(() => this.owed.add(camera));
  }

  answered(setting: string) {
    const [mode, camera] = readMode(setting);
    if (mode === "0" && camera && !this.inUse.has(camera)) this.note(() => this.owed.delete(camera));
  }

  /** What a new link begins with. */
  due(): string[] {
    return [...this.owed].filter((camera) => !this.inUse.has(camera)).map(endOf);
  }

  /** What to send when the tool has gone without having ended its calibration. */
  left(): string[] {
    return [...this.inUse].map(endOf);
  }

  private note(change: () => void) {
    const before = this.owed.size;
    change();
    if (this.owed.size !== before) session.set(stored, [...this.owed]);
  }
}
