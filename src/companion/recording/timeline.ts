/** A longer step between two pictures is a gap or a clock that was set, in ms. */
const LONGEST_STEP = 5000;
/** Pictures may come a little out of their order. */
const LONGEST_STEP_BACK = 1000;
export const USUAL_STEP = 40;

/** Turns a recorder's time stamps into times of a file, which begin at 0 and run on over every jump. */
export class Timeline {
  /** The time of every picture, in ms. */
  readonly times: number[] = [];
  /** The lengths of the jumps forward. */
  readonly gaps: number[] = [];
  private stamp = 0;
  /** The time of that stamp. */
  private time = 0;

  get duration(): number {
    return this.times.at(-1) ?? 0;
  }

  addPicture(stamp: number) {
    const step = stamp - this.stamp;
    this.stamp = stamp;
    if (this.times.length === 0) {
      this.times.push(0);
      return;
    }
    const isJump = step > LONGEST_STEP || step < -LONGEST_STEP_BACK;
    if (isJump && step > 0) this.gaps.push(step - USUAL_STEP);
    this.time = isJump ? this.duration + USUAL_STEP : this.time + step;
    this.times.push(Math.max(this.time, this.duration + 1));
  }

  /** Sound whose stamp is far from the last picture's belongs where it arrives. */
  timeOfSound(stamp: number): number {
    const distance = stamp - this.stamp;
    return Math.abs(distance) > LONGEST_STEP ? this.duration : this.time + distance;
  }
}
