const SAMPLE_RATE = 8000;
const FLUSHING_TIME = 1000;

/** Plays 16-bit mono sound at 8000 samples a second. Blocks wait for the next flush, so that short ones don't crackle. */
export class PCMPlayer {
  private readonly context = new AudioContext();
  private readonly timer = setInterval(() => this.flush(), FLUSHING_TIME);
  private blocks: Int16Array<ArrayBuffer>[] = [];
  /** Where what is scheduled ends, in the context's seconds. */
  private end = 0;

  feed(block: Int16Array<ArrayBuffer>) {
    this.blocks.push(block);
  }

  /** Plays a block at once, after what is scheduled already. */
  play(block: Int16Array<ArrayBuffer>) {
    const { context } = this;
    const buffer = context.createBuffer(1, block.length, SAMPLE_RATE);
    buffer.copyToChannel(
      Float32Array.from(block, (sample) => sample / 32768),
      0,
    );
    const source = context.createBufferSource();
    source.buffer = buffer;
    source.connect(context.destination);
    this.end = Math.max(this.end, context.currentTime);
    source.start(this.end);
    this.end += buffer.duration;
  }

  destroy() {
    clearInterval(this.timer);
    void this.context.close();
  }

  private flush() {
    for (const block of this.blocks.splice(0)) this.play(block);
  }
}
