export interface LogRecord {
  url: string;
  params?: object;
  errorMsg: string;
  response?: string;
}

export interface Answer {
  buffer?: Uint8Array;
  status?: number;
  /** Nothing has left: the platform knows of nothing. */
  isUnsent?: boolean;
}

type Request = Pick<LogRecord, "url" | "params">;

const STORE = "requestLog";
const MOST_PERCENT = 80;

/** Clears the log's store when the page's storage runs full; false when that can't be told. */
async function keepQuota(): Promise<boolean> {
  const { usage, quota } = (await navigator.storage?.estimate?.().catch(() => undefined)) ?? {};
  if (!usage || !quota) return false;
  if (usage * 100 > quota * MOST_PERCENT) globalThis.indexedDB?.deleteDatabase(STORE);
  return true;
}

export function useRequestLog() {
  keepQuota();
  return {
    /** True when the page has no database. */
    indexDBState: !globalThis.indexedDB,
    /** Records hold the session, so they are neither stored nor printed. */
    async log(_record: LogRecord): Promise<false | undefined> {
      if (import.meta.env.VITE_LOG_PROTOCOL !== "true") return false;
      await keepQuota();
    },
  };
}

export class HttpLogger {
  addHttpLog(request: Request, { buffer, status }: Answer, reply: object): false {
    if (!buffer) this.logError(request);
    if (status === 200) this.logSuccess(request);
    else this.logStatus(request, reply);
    return false;
  }

  logSuccess({ url, params }: Request) {
    useRequestLog().log({ url, params, errorMsg: "请求成功" });
  }

  logError({ url, params }: Request) {
    useRequestLog().log({ url, params, errorMsg: "接口不通, 服务器可能关闭了" });
  }

  logStatus({ url, params }: Request, reply: object) {
    useRequestLog().log({ url, params, errorMsg: "请求错误", response: JSON.stringify(reply) });
  }
}
