import { createReadStream, existsSync, mkdirSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { readFile, stat } from "node:fs/promises";
import type { IncomingMessage, ServerResponse } from "node:http";
import { basename, dirname, join, parse } from "node:path";
import { buffer } from "node:stream/consumers";
import { pipeline } from "node:stream/promises";

/** The phone's private documents, "_doc/…": a folder of this computer. */
export class Files {
  private readonly folder: string;

  constructor(folder: string) {
    this.folder = folder;
  }

  /** Whatever the path says, the result lies below the folder. */
  locate(path: string): string {
    const names = path
      .replace(/^_doc\//, "")
      .split(/[/\\]/)
      .map(plainName)
      .filter(Boolean);
    return join(this.folder, ...(names.length > 0 ? names : ["file"]));
  }

  read(path: string): Promise<Uint8Array | undefined> {
    return readFile(this.locate(path)).catch(() => undefined);
  }

  write(path: string, bytes: Uint8Array) {
    const file = this.begin(path);
    try {
      writeFileSync(file.part, bytes);
      file.keep();
    } catch (error) {
      file.drop();
      throw error;
    }
  }

  /** A file appears, or replaces the old one, when it is whole. */
  begin(path: string): { part: string; keep(as?: string): void; drop(): void } {
    const target = this.locate(path);
    const part = `${target}.part`;
    mkdirSync(dirname(target), { recursive: true });
    const drop = () => {
      try {
        rmSync(part);
      } catch {
        // It is gone already, perhaps with its folder.
      }
    };
    return { part, keep: (as = path) => renameSync(part, this.locate(as)), drop };
  }

  /** The path, or the same with a number when there is such a file. */
  free(path: string): string {
    const { dir, name, ext } = parse(path);
    const isTaken = (tried: string) => existsSync(this.locate(tried)) || existsSync(`${this.locate(tried)}.part`);
    let free = path;
    for (let number = 2; isTaken(free); number++) free = `${dir}/${name} (${number})${ext}`;
    return free;
  }

  async answer(encodedPath: string, request: IncomingMessage, response: ServerResponse) {
    const path = decodeURIComponent(encodedPath);
    if (request.method === "PUT") {
      this.write(path, await buffer(request));
      response.writeHead(204).end();
      return;
    }
    const file = this.locate(path);
    const found = await stat(file).catch(() => undefined);
    if (!found?.isFile()) {
      response.writeHead(404).end();
      return;
    }
    // Always a download: nothing that came from outside may open as a page of this application.
    response.writeHead(200, {
      "Content-Type": "application/octet-stream",
      "Content-Length": found.size,
      "Content-Disposition": `attachment; filename*=UTF-8''${encodeURIComponent(basename(file))}`,
      "Cache-Control": "no-store",
    });
    await pipeline(createReadStream(file), response);
  }
}

/** Without what a file system reads as a folder, a device or a hidden file. */
function plainName(name: string): string {
  return name
    .replace(/[\p{Cc}<>:"|?*]/gu, "_")
    .replace(/^\.+/, "")
    .replace(/[. ]+$/, "");
}
