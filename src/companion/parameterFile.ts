import { type FrameMessage, packFrames } from "../protocol/recorder/frame.ts";
import { MessageId } from "../protocol/recorder/requests.ts";
import { encode8f07 } from "../protocol/recorder/transfer.ts";
import type { Files } from "./files.ts";

const folder = "_doc/MDVR/file";
const exportedFile = `${folder}/UserCfg.ini`;
/** The first that is there is imported: one that was put there by hand, else the last export. */
const importedFiles = [`${folder}/UserConfg.ini`, exportedFile];

/** Collects what the recorder sends after one request for its parameter file. */
export class ParameterExport {
  private readonly files: Files;
  private readonly pieces: Uint8Array[] = [];
  private readonly decoder = new TextDecoder("gbk");

  constructor(files: Files) {
    this.files = files;
  }

  /** The piece as text. */
  add({ messageBody }: FrameMessage): string {
    this.pieces.push(messageBody);
    return this.decoder.decode(messageBody, { stream: true });
  }

  /** Writes the file once no more pieces are announced. */
  finish({ totalFragments = 1 }: FrameMessage): boolean {
    if (this.pieces.length < totalFragments) return false;
    this.files.write(exportedFile, Buffer.concat(this.pieces));
    return true;
  }
}

/** The frames that bring the parameter file into the recorder; none without such a file. */
export async function packParameterFile(files: Files): Promise<Uint8Array[]> {
  for (const path of importedFiles) {
    const file = await files.read(path);
    if (file) return isParameterFile(file) ? packFrames(MessageId.ConfigImportRequest, encode8f07(file)) : [];
  }
  return [];
}

/** A text with sections or values. */
function isParameterFile(file: Uint8Array): boolean {
  return !file.includes(0) && /^\s*(\[.+\]|[^=\s]+ *=)/m.test(Buffer.from(file).toString("latin1"));
}
