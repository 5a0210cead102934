/*
 * Reads, writes and hands out files by path. Paths under "_doc/" are turned into addresses below
 * filesPath and fetched over HTTP; other paths are used as they are. Sharing tries the system's
 * share sheet first and falls back to a download, which a clicked link starts.
 */
import { filesPath } from "../../protocol/companion.ts";
import type { Files } from "../phone.ts";

export function createFiles(): Files {
  return {
    read: async (path) => new Uint8Array(await (await readFile(path)).arrayBuffer()),
    async write(path, data) {
      const reply = await fetch(addressOf(path), { method: "PUT", body: data as BufferSource });
      if (!reply.ok) throw { errMsg: "writeFile:fail" };
      return path;
    },
    async share({ filePath }) {
      const name = nameOf(filePath);
      const file = new File([await readFile(filePath)], name, { type: "text/plain" });
      try {
        await navigator.share({ files: [file] });
      } catch (error) {
        // Browsers without a share sheet, and those that refuse this kind of file, download it.
        if ((error as Error).name !== "AbortError") download(addressOf(filePath), name);
      }
    },
    offer: (name, text) => offerContent(name, new Blob([text], { type: "text/plain" })),
  };
}

export async function readFile(path: string): Promise<Blob> {
  // A failed connection becomes undefined, so that it ends in the same errMsg as a reply with an
  // error status.
  const reply = await fetch(addressOf(path)).catch(() => undefined);
  if (!reply?.ok) throw { errMsg: `readFile:fail no such file ${path}` };
  return reply.blob();
}

/** Hands a file of the companion's folder to the user. */
export function offerFile(path: string) {
  download(addressOf(path), nameOf(path));
}

export function offerContent(name: string, content: Blob) {
  const address = URL.createObjectURL(content);
  download(address, name);
  // The browser may fetch the address only after the click has returned; revoking it at once could
  // break the download.
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
}

function download(href: string, name: string) {
  Object.assign(document.createElement("a"), { href, download: name }).click();
}

/** Chosen pictures have an address of the browser's own. */
function addressOf(path: string): string {
  if (!path.startsWith("_doc/")) return path;
  // Encodes each part by itself so the slashes keep separating: "_doc/a b/c#1.txt" ends in
  // "a%20b/c%231.txt".
  return filesPath + path.slice("_doc/".length).split("/").map(encodeURIComponent).join("/");
}

export function nameOf(path: string): string {
  // Without a slash lastIndexOf gives -1, and slicing from 0 keeps the whole path.
  return path.slice(path.lastIndexOf("/") + 1);
}
