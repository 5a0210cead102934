import { session } from "../storage/storage.ts";

const stored = "calibratingCameras";
/** How long a result may take, in ms. Some settings have none. */
const PATIENCE = 10_000;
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
  /** The link's settings without a result yet. Results carry no number, but they come in order. */
  private unanswered: { setting: string; sentAt: number }[] = [];
  /** Those that the tool knows nothing of. */
  private readonly own = new Set<string>();

  sent(setting: string) {
    this.unanswered.push({ setting, sentAt: performance.now() });
    const [mode, camera] = readMode(setting);
    if (!camera) return;
    if (mode === "0") return void this.inUse.delete(camera);
    this.inUse.add(camera);
    this.note(() => this.owed.add(camera));
  }

  /** Takes a result. True when nobody else waits for it. */
  answered(): boolean {
    const latest = performance.now() - PATIENCE;
    this.unanswered = this.unanswered.filter(({ sentAt }) => sentAt > latest);
    const { setting = "" } = this.unanswered.shift() ?? {};
    const [mode, camera] = readMode(setting);
    if (mode === "0" && camera && !this.inUse.has(camera)) this.note(() => this.owed.delete(camera));
    return this.own.delete(setting);
  }

  /** What a new link begins with. The results of the one before never come. */
  due(): string[] {
    this.unanswered = [];
    this.own.clear();
    return this.ends([...this.owed].filter((camera) => !this.inUse.has(camera)));
  }

  /** What to send when the tool has gone without having ended its calibration. */
  left(): string[] {
    return this.ends([...this.inUse]);
  }

  private ends(cameras: string[]) {
    const settings = cameras.map(endOf);
    for (const setting of settings) this.own.add(setting);
    return settings;
  }

  private note(change: () => void) {
    const before = this.owed.size;
    change();
    if (this.owed.size !== before) session.set(stored, [...this.owed]);
  }
}
