/** Writes one console line a second on what the decoders deliver and what drawing costs the page. */
export class FrameRate {
  private _perfWinStart: number | undefined;
  private _perfArrive = 0;
  private _perfRender = 0;
  private _perfRenderMs = 0;
  /** How long a task last waited for the page thread. */
  private _perfMainDelay: number | undefined;

  /** Counts a picture; one that was not drawn has no drawing time. */
  count(cap: number, ms?: number) {
    const now = performance.now();
    this._perfWinStart ??= now;
    this._perfArrive++;
    if (ms !== undefined) {
      this._perfRender++;
      this._perfRenderMs += ms;
    }
    const seconds = (now - this._perfWinStart) / 1000;
    if (seconds < 1) return;

    const perSecond = (value: number) => (value / seconds).toFixed(1);
    const average = this._perfRender ? this._perfRenderMs / this._perfRender : 0;
    const share = this._perfRenderMs / seconds / 10;
    console.warn(
      `[性能] 解码输出=${perSecond(this._perfArrive)}fps 渲染=${perSecond(this._perfRender)}fps(上限${cap}) ` +
        `渲染均耗时=${average.toFixed(1)}ms 主线程渲染占用≈${share.toFixed(0)}% ` +
        `主线程延迟=${this._perfMainDelay === undefined ? "?" : `${this._perfMainDelay.toFixed(0)}ms`}`,
    );
    this._perfWinStart = now;
    this._perfArrive = 0;
    this._perfRender = 0;
    this._perfRenderMs = 0;
    setTimeout(() => {
      this._perfMainDelay = performance.now() - now;
    });
  }
}
