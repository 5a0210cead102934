import { type Failure, phone } from "../../phone/phone.ts";
import { base64ToBytes } from "../../protocol/bytes.ts";
import type { SnapshotPiece } from "../../protocol/host.ts";

/** The web application reads `msg`, so it is the same in every language. */
type Reply = (result: { code: 200 | 500; msg: string }) => void;

interface Buffer {
  pieces: Map<number, string>;
  lastTime: number;
}

/** How long an unfinished picture waits for its next piece. */
const PATIENCE = 60_000;

/** Puts pictures together that arrive in pieces of Base64 text, and saves them to the album. */
export function snapshotAssembly(replySnapshot: Reply): (piece?: SnapshotPiece) => void {
  const buffers = new Map<string, Buffer>();

  return (piece) => {
    if (!piece) return replySnapshot({ code: 500, msg: "抓拍失败" });
    const { fileName, chunk, ...numbers } = piece;
    const total = Number(numbers.total) || 1;
    const index = Number(numbers.index) || 0;
    if (typeof chunk !== "string" || !isPlainName(fileName)) {
      return replySnapshot({ code: 500, msg: "抓拍数据无效" });
    }
    const now = Date.now();
    for (const [name, { lastTime }] of buffers) if (now - lastTime > PATIENCE) buffers.delete(name);

    const { pieces } = buffers.get(fileName) ?? { pieces: new Map<number, string>() };
    pieces.set(index, chunk);
    buffers.set(fileName, { pieces, lastTime: now });
    if (pieces.size < total) return;
    buffers.delete(fileName);
    const inOrder = [...pieces].sort(([a], [b]) => a - b).map(([, text]) => text);
    save(fileName, inOrder.join("")).then(replySnapshot);
  };
}

/** The name becomes part of a path. */
const isPlainName = (name: unknown) => typeof name === "string" && /^[\w-][\w.-]*$/.test(name);

async function save(fileName: string, base64: string): Promise<Parameters<Reply>[0]> {
  let step = "图片解码失败";
  try {
    const bytes = base64ToBytes(base64);
    step = "图片写入失败";
    const path = await phone.files.write(`_doc/${fileName}`, bytes);
    step = "保存失败，请检查相册权限";
    await phone.pictures.saveToAlbum(path);
    return { code: 200, msg: "保存成功" };
  } catch (failure) {
    const { errMsg, message } = failure as Partial<Failure & Error>;
    return { code: 500, msg: errMsg || message || step };
  }
}
