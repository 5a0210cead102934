import { md5 } from "@noble/hashes/legacy.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";

/** What the installation service and a cut-off command get in place of a password. */
export const passwordDigest = (password: string) => bytesToHex(md5(utf8ToBytes(password)));
