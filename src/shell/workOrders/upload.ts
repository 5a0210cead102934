import { md5 } from "@noble/hashes/legacy.js";
import { bytesToHex } from "@noble/hashes/utils.js";
import { phone } from "../../phone/phone.ts";

/** A picked picture as the one-piece upload takes it. */
export async function uploadRecord(file: { path: string; size: number }) {
  const { path } = file;
  const hash = bytesToHex(md5(await phone.files.read(path)));
  return { hash, name: path, url: path, file: { ...file, url: path }, seq: "1" as const };
}
