import { phone } from "../../phone/phone.ts";
import { session } from "../storage/storage.ts";

const stored = "calibrations";
const endOf = ({ camera }: { camera: string }) => `$BSDCALIBMODE,0,${camera}`;
const readMode = (setting: string) => /^\$BSDCALIBMODE,(\d+),(\d+)$/.exec(setting)?.slice(1) ?? [];

/** A camera that a recorder may still have in this mode, and the window that has begun it. */
interface Debt {
  camera: string;
  /** Empty when the recorder has not told it. */
  serial: string;
  window: string;
}

/**
 * Sees to it that a recorder leaves the blind-spot calibration that the device tool has begun, as it doesn't by itself.
 * An end that was lost with its link is sent on each new one to the same recorder until it has been answered, also by a
 * later start of the shell.
 */
export class CalibrationEnds {
  /** The link's recorder. */
  private serial = "";
  /** The cameras that the tool is calibrating now. */
  private readonly inUse = new Set<string>();

  sent(setting: string) {
    const [mode, camera] = readMode(setting);
    if (!camera) return;
    if (mode === "0") return void this.inUse.delete(camera);
    this.inUse.add(camera);
    const debt = { camera, serial: this.serial, window: phone.windows.own };
    session.set(stored, [...debts().filter((other) => !this.isFor(other, camera)), debt]);
  }

  answered(setting: string) {
    const [mode, camera] = readMode(setting);
    if (mode !== "0" || !camera || this.inUse.has(camera)) return;
    session.set(
      stored,
      debts().filter((debt) => !this.isFor(debt, camera)),
    );
  }

  /** The recorder of a new link has told its serial number. Gives the ends that it is still owed. */
  async meet(serial: string, isSame: boolean): Promise<string[]> {
    this.serial = serial;
    if (!isSame) this.inUse.clear();
    const open = new Set<string>();
    for (const { window } of debts()) if (await phone.windows.isOpen(window)) open.add(window);
    // Nobody but this window will end what a closed one has begun.
    const all = debts().map((debt) => (open.has(debt.window) ? debt : { ...debt, window: phone.windows.own }));
    session.set(stored, all);
    return all.filter((debt) => this.isFor(debt) && !this.inUse.has(debt.camera)).map(endOf);
  }

  /** What to send when the tool has gone without having ended its calibration. */
  left(): string[] {
    const cameras = [...this.inUse];
    this.inUse.clear();
    return cameras.map((camera) => endOf({ camera }));
  }

  private isFor({ serial, window, ...debt }: Debt, camera = debt.camera): boolean {
    return (!serial || serial === this.serial) && window === phone.windows.own && debt.camera === camera;
  }
}

const debts = () => session.list<Debt>(stored);
