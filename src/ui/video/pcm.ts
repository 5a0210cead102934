const SAMPLE_RATE = 8000;
const FLUSHING_TIME = 1000;

export type SoundBlock = Int16Array<ArrayBuffer> | Int32Array<ArrayBuffer>;

/** Plays mono sound at 8000 samples a second. Blocks wait for the next flush, so that short ones don't crackle. */
export class PCMPlayer {
  private readonly context = new AudioContext();
  private readonly timer: ReturnType<typeof setInterval>;
  private blocks: SoundBlock[] = [];
  /** Where what is scheduled ends, in the context's seconds. */
  private end = 0;

  constructor(flushingTime = FLUSHING_TIME) {
    this.timer = setInterval(() => this.flush(), flushingTime);
  }

  feed(block: SoundBlock) {
    this.blocks.push(block);
  }

  /** Plays a block at once, after what is scheduled already. */
  play(block: SoundBlock) {
    const { context } = this;
    const buffer = context.createBuffer(1, block.length, SAMPLE_RATE);
    buffer.copyToChannel(
      Float32Array.from(block, (sample) => sample / 2 ** (8 * block.BYTES_PER_ELEMENT - 1)),
      0,
    );
    const source = context.createBufferSource();
    source.buffer = buffer;
    source.connect(context.destination);
    this.end = Math.max(this.end, context.currentTime);
    source.start(this.end);
    this.end += buffer.duration;
  }

  /** The sound's clock in seconds; it stands still during a pause. */
  getTimestamp() {
    return this.context.currentTime;
  }

  pause() {
    void this.context.suspend();
  }

  resume() {
    void this.context.resume();
  }

  destroy() {
    clearInterval(this.timer);
    void this.context.close();
  }

  private flush() {
    for (const block of this.blocks.splice(0)) this.play(block);
  }
}
