declare global {
  /** When the largest reply of another server has come. */
  var repliedAt: number;
}

/** Runs before all else in a page, and is given `companionPath`. */
export function noteReplies(path: string) {
  const sizes = new Map<number, number>();
  let largest = 0;
  globalThis.WebSocket = class extends WebSocket {
    constructor(url: string | URL) {
      super(url);
      if (String(url).endsWith(path)) this.addEventListener("message", ({ data }) => note(data));
    }
  };
  function note(data: string | ArrayBuffer) {
    if (typeof data !== "string") {
      const id = new DataView(data).getUint32(0);
      sizes.set(id, (sizes.get(id) ?? 0) + data.byteLength);
      return;
    }
    const { id, result } = JSON.parse(data);
    const size = result?.statusCode ? (sizes.get(id) ?? 0) : 0;
    if (size < largest) return;
    largest = size;
    globalThis.repliedAt = performance.now();
  }
}
