/** Writes one console line a second on what the decoders deliver and what drawing costs the page. */
export class FrameRate {
  private start: number | undefined;
  private arrived = 0;
  private drawn = 0;
  private drawingMs = 0;
  /** How long a task last waited for the page thread. */
  private delay: number | undefined;

  /** Counts a picture; one that was not drawn has no drawing time. */
  count(cap: number, ms?: number) {
    const now = performance.now();
    this.start ??= now;
    this.arrived++;
    if (ms !== undefined) {
      this.drawn++;
      this.drawingMs += ms;
    }
    const seconds = (now - this.start) / 1000;
    if (seconds < 1) return;

    const perSecond = (value: number) => (value / seconds).toFixed(1);
    const average = this.drawn ? this.drawingMs / this.drawn : 0;
    const share = this.drawingMs / seconds / 10;
    console.warn(
      `[性能] 解码输出=${perSecond(this.arrived)}fps 渲染=${perSecond(this.drawn)}fps(上限${cap}) ` +
        `渲染均耗时=${average.toFixed(1)}ms 主线程渲染占用≈${share.toFixed(0)}% ` +
        `主线程延迟=${this.delay === undefined ? "?" : `${this.delay.toFixed(0)}ms`}`,
    );
    this.start = now;
    this.arrived = 0;
    this.drawn = 0;
    this.drawingMs = 0;
    setTimeout(() => {
      this.delay = performance.now() - now;
    });
  }
}
