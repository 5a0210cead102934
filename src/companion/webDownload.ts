import { createWriteStream } from "node:fs";
import { basename } from "node:path";
import { pipeline } from "node:stream/promises";
import type { Result } from "../protocol/companion.ts";
import type { Files } from "./files.ts";
import { describeFailure, webAddress } from "./relay.ts";

type Report = Result<"download">;

/** Saves a file from the network and reports each per cent. */
export async function downloadFile(url: string, files: Files, signal: AbortSignal, report: (report: Report) => void) {
  let status = 0;
  try {
    const reply = await fetch(webAddress(url, "http"), { signal });
    status = reply.status;
    if (!reply.ok || !reply.body) throw new Error(`HTTP ${status}`);
    const path = files.free(`_doc/download/${nameOf(reply)}`);
    const length = Number(reply.headers.get("content-length"));
    let received = 0;
    let progress = "";
    const file = files.begin(path);
    const count = async function* (chunks: AsyncIterable<Uint8Array>) {
      for await (const chunk of chunks) {
        yield chunk;
        received += chunk.length;
        const next = length > 0 ? String(Math.min(99, Math.floor((received / length) * 100))) : "0";
        if (next !== progress) report({ code: 200, msg: "", progress: next, status });
        progress = next;
      }
    };
    try {
      await pipeline(reply.body, count, createWriteStream(file.part));
    } catch (error) {
      file.drop();
      throw error;
    }
    file.keep();
    report({ code: 200, msg: "", progress: "100", status, path });
  } catch (error) {
    report({ code: 500, msg: describeFailure(error), progress: "", status });
  }
}

function nameOf({ headers, url }: Response): string {
  const given = headers.get("content-disposition") ?? "";
  const [, encoded = new URL(url).pathname, plain] = /filename\*=UTF-8''([^;]+)|filename="?([^";]+)/i.exec(given) ?? [];
  return basename(plain ?? decode(encoded)) || "file";
}

function decode(name: string): string {
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}
