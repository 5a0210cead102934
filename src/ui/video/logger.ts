/** Console lines of the player and its workers. The level is a mark in the line. */
export class Logger {
  private readonly module: string;

  constructor(module: string) {
    this.module = module;
  }

  log(text: string) {
    console.log(`[${this.currentTimeStr()}][${this.module}]${text}`);
  }

  logError(text: string) {
    this.log(`[ER] ${text}`);
  }

  logInfo(text: string) {
    this.log(`[IF] ${text}`);
  }

  logDebug(text: string) {
    this.log(`[DT] ${text}`);
  }

  /** Local time without leading zeros: 2026-9-5 7:3:9:45. */
  currentTimeStr(): string {
    const now = new Date();
    const date = [now.getFullYear(), now.getMonth() + 1, now.getDate()].join("-");
    return `${date} ${[now.getHours(), now.getMinutes(), now.getSeconds(), now.getMilliseconds()].join(":")}`;
  }
}
