import { createReadStream, existsSync, mkdirSync, readdirSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { readFile, stat } from "node:fs/promises";
import type { IncomingMessage, ServerResponse } from "node:http";
import { basename, dirname, join, parse } from "node:path";
import { buffer } from "node:stream/consumers";
import { pipeline } from "node:stream/promises";

/** Where long downloads go. */
export const folders = { recordings: "_doc/MDVR/video", downloads: "_doc/download" };

/** For a new folder: parameter files hold passwords, which other users of the computer may not read. */
export const OWN = 0o700;

/** Counts the unfinished files of this process. */
let begun = 0;

/** The phone's private documents, "_doc/…": a folder of this computer. */
export class Files {
  private readonly folder: string;

  constructor(folder: string) {
    this.folder = folder;
    for (const path of Object.values(folders)) removeLeftOvers(this.locate(path));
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
      writeFileSync(file.part, bytes, { mode: 0o600 }); // its folder may have been open to others before
      file.keep();
    } catch (error) {
      file.drop();
      throw error;
    }
  }

  /** A file appears, or replaces the old one, when it is whole. Until then its part has a name that no other has. */
  begin(path: string): { part: string; keep(as?: string): void; drop(): void } {
    const target = this.locate(path);
    const part = `${target}.${process.pid}-${++begun}.part`;
    mkdirSync(dirname(target), { recursive: true, mode: OWN });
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
    let free = path;
    for (let number = 2; existsSync(this.locate(free)); number++) free = `${dir}/${name} (${number})${ext}`;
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

/** An ended process leaves what it was writing. */
function removeLeftOvers(folder: string) {
  try {
    for (const name of readdirSync(folder)) {
      const [, id] = /\.(\d+)-\d+\.part$/.exec(name) ?? [];
      if (id && !isRunning(Number(id))) rmSync(join(folder, name));
    }
  } catch {
    // There is no such folder yet.
  }
}

/** In a container each start may have the same id, so an earlier process can have had this one's. */
function isRunning(id: number): boolean {
  try {
    return id !== process.pid && process.kill(id, 0);
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === "EPERM"; // another user's
  }
}

/** Without what a file system reads as a folder, a device or a hidden file. */
export function plainName(name: string): string {
  return name
    .replace(/[\p{Cc}<>:"|?*]/gu, "_")
    .replace(/^\.+/, "")
    .replace(/[. ]+$/, "");
}
