import { open } from "node:fs/promises";
import { basename, parse } from "node:path";
import { pipeline } from "node:stream/promises";
import type { Result } from "../protocol/companion.ts";
import { type Files, folders, plainName } from "./files.ts";
import { describeFailure, webAddress } from "./relay.ts";

type Report = Result<"download">;

/** For how long a server may say nothing, in ms. */
const SILENCE = 30_000;

/** File systems take names of 255 bytes, and a number or the mark of an unfinished file may be added. */
const LONGEST_NAME = 200;
const LONGEST_EXTENSION = 20;

/** Saves a file from the network and reports each per cent. */
export async function downloadFile(url: string, files: Files, signal: AbortSignal, report: (report: Report) => void) {
  let status = 0;
  const aborted = new AbortController();
  const abort = () => aborted.abort();
  signal.addEventListener("abort", abort);
  let silence: NodeJS.Timeout | undefined;
  const awaitMore = () => {
    clearTimeout(silence);
    silence = setTimeout(() => aborted.abort(new Error("timeout")), SILENCE);
  };
  try {
    awaitMore();
    const reply = await fetch(webAddress(url, "http"), { signal: aborted.signal });
    status = reply.status;
    if (!reply.ok || !reply.body) throw new Error(`HTTP ${status}`);
    const name = `${folders.downloads}/${nameOf(reply)}`;
    const length = Number(reply.headers.get("content-length"));
    let received = 0;
    let progress = "";
    const file = files.begin(name);
    const count = async function* (chunks: AsyncIterable<Uint8Array>) {
      for await (const chunk of chunks) {
        awaitMore();
        yield chunk;
        received += chunk.length;
        const next = length > 0 ? String(Math.min(99, Math.floor((received / length) * 100))) : "0";
        if (next !== progress) report({ code: 200, msg: "", progress: next, status });
        progress = next;
      }
    };
    try {
      // Opened first: a stream that opens it by itself could still do so after an early end has dropped it.
      const part = await open(file.part, "wx");
      await pipeline(reply.body, count, part.createWriteStream());
      const path = files.free(name);
      file.keep(path);
      report({ code: 200, msg: "", progress: "100", status, path });
    } catch (error) {
      file.drop();
      throw error;
    }
  } catch (error) {
    report({ code: 500, msg: describeFailure(error), progress: "", status });
  } finally {
    clearTimeout(silence);
    signal.removeEventListener("abort", abort);
  }
}

function nameOf({ headers, url }: Response): string {
  const given = headers.get("content-disposition") ?? "";
  const [, encoded] = /filename\*=UTF-8''([^;]+)/i.exec(given) ?? [];
  const [, plain] = /filename="?([^";]+)/i.exec(given) ?? [];
  const whole = encoded ? decode(encoded) : plain ? readHeader(plain) : decode(new URL(url).pathname);
  const { name, ext } = parse(plainName(basename(whole)) || "file");
  return cut(name, LONGEST_NAME) + cut(ext, LONGEST_EXTENSION);
}

function decode(name: string): string {
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}

/** Headers come as Latin-1, but many servers put UTF-8 into them. */
function readHeader(text: string): string {
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(Buffer.from(text, "latin1"));
  } catch {
    return text;
  }
}

/** As many whole characters as fit into the bytes. */
function cut(text: string, bytes: number): string {
  return new TextDecoder().decode(Buffer.from(text).subarray(0, bytes), { stream: true });
}
