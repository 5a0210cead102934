import { phone } from "../../phone/phone.ts";
import { PATIENCE } from "../../protocol/recorder/ledger.ts";
import { t } from "../texts.ts";
import type { CalibrationEnds } from "./calibrationEnds.ts";

/** What has waited so long, in ms, fails before its page gives it up. */
const LONGEST_HOLD = 0.9 * PATIENCE;
/** How long an answer may take until the question is asked anew, as recorders leave some out. */
const REPEAT = 4000;

interface Held {
  run(): void;
  lost(): void;
  timer: ReturnType<typeof setTimeout>;
}

/**
 * The recorder that the pages talk to. All recorders have the same address, each in a Wi-Fi of its own, so a new link
 * may lead to another vehicle: until it has told its serial number, what is meant for the one before waits.
 */
export class KnownRecorder {
  /** Empty until it is told, and for a recorder without one. */
  private serial = "";
  private isSure = true;
  /** Whether the link's recorder answers at all. */
  isHeard = false;
  private held: Held[] = [];
  private repeat?: ReturnType<typeof setTimeout>;

  /** The link has gone. Without a number to compare there is nothing to wait for on the next one. */
  doubt() {
    clearTimeout(this.repeat);
    this.isHeard = false;
    this.isSure = !this.serial;
  }

  /** Asks for the serial number, again and again until it is told. */
  ask(question: () => void) {
    this.askLater(question, REPEAT);
    question();
  }

  askLater(question: () => void, ms: number) {
    clearTimeout(this.repeat);
    this.repeat = setTimeout(() => this.ask(question), ms);
  }

  /** Does what a page wants of this recorder, at once or when it is known to be there; `lost` hears that it never will. */
  reach(run: () => void, lost = () => {}) {
    if (this.isSure) return run();
    const timer = setTimeout(() => {
      this.held = this.held.filter((held) => held.timer !== timer);
      lost();
    }, LONGEST_HOLD);
    this.held.push({ run, lost, timer });
  }

  /**
   * Takes the serial number, which is empty for a recorder without one. What waits leaves for the recorder that it is
   * meant for, and is lost where this is another one. So is one that never answers this question, where the one before
   * did. Gives whether it is the same.
   */
  meet(serial?: string): boolean {
    const isOther = this.serial !== "" && serial !== "" && serial !== this.serial;
    if (isOther) this.lose();
    if (serial !== "") this.serial = serial ?? "";
    clearTimeout(this.repeat);
    this.isSure = true;
    for (const { run } of this.release()) run();
    return !isOther;
  }

  /** What waits has no recorder any more. */
  lose() {
    for (const { lost } of this.release()) lost();
  }

  /** A login begins: whoever answers is the one. */
  forget() {
    this.lose();
    this.serial = "";
    this.doubt();
  }

  private release(): Held[] {
    for (const { timer } of this.held) clearTimeout(timer);
    return this.held.splice(0);
  }
}

/** What a meeting needs of the link store. */
interface LinkStore {
  known: KnownRecorder;
  calibrationEnds: CalibrationEnds;
  endCalibration(settings: string[]): void;
  forgetRecorder(): void;
  askFunctions(): void;
  endMask(): void;
}

/** Takes back the notice of another recorder, which the next one would only repeat. */
let notice = new AbortController();

/** The recorder has told its serial number, or never will. Another one than the pages show is met as after a login. */
export function meetRecorder(tcp: LinkStore, serial?: string) {
  const isSame = tcp.known.meet(serial);
  tcp.calibrationEnds.meet(serial ?? "", isSame).then(tcp.endCalibration);
  if (isSame) return;
  tcp.forgetRecorder();
  tcp.askFunctions();
  tcp.endMask();
  phone.pages.reLaunch("/pages/home/index");
  notice.abort();
  notice = new AbortController();
  const { signal } = notice;
  phone.dialogs.modal({ title: t("common.prompt"), content: t("common.otherRecorder"), showCancel: false, signal });
}
