import { Fragments } from "../protocol/recorder/fragments.ts";
import { type FrameMessage, packFrames } from "../protocol/recorder/frame.ts";
import { MessageId } from "../protocol/recorder/requests.ts";
import { encode8f07 } from "../protocol/recorder/transfer.ts";
import type { Files } from "./files.ts";

const folder = "_doc/MDVR/file";
const exportedFile = `${folder}/UserCfg.ini`;
/** The first that is there is imported: one that was put there by hand, else the last export. */
const importedFiles = [`${folder}/UserConfg.ini`, exportedFile];

/** How long the answer to an export, or its next fragment, is waited for, in ms. */
const PATIENCE = 30_000;
/** Pieces without the fragment flag are all there when none has come for so long. */
const PAUSE = 1000;

type Report = (event: { code: 201 } | { code: 203; data: string } | { code: 500; msg: string }) => void;

/** Collects the answer to one request for the parameter file. The stored file is replaced by a whole one only. */
export class ParameterExport {
  private readonly files: Files;
  private readonly report: Report;
  private readonly decoder = new TextDecoder("gbk");
  /** Until the export has ended. */
  private fragments? = new Fragments();
  private timer = setTimeout(() => this.abandon(), PATIENCE);

  constructor(files: Files, report: Report) {
    this.files = files;
    this.report = report;
  }

  add(message: FrameMessage) {
    const { fragments } = this;
    const result = fragments?.add(message);
    if (result === "broken") this.fail("The parameter file came incomplete");
    if (!fragments || result !== "taken") return;
    this.report({ code: 203, data: this.decoder.decode(message.messageBody, { stream: true }) });
    clearTimeout(this.timer);
    if (fragments.awaitsMore) this.timer = setTimeout(() => this.abandon(), PATIENCE);
    else if (message.isFragmented) this.write(fragments);
    else this.timer = setTimeout(() => this.end(fragments), PAUSE);
  }

  get isRunning(): boolean {
    return this.fragments !== undefined;
  }

  fail(msg: string) {
    if (this.fragments) this.report({ code: 500, msg });
    this.abandon();
  }

  abandon() {
    clearTimeout(this.timer);
    this.fragments = undefined;
  }

  /** A busy process runs its timers before it reads what has come meanwhile, so a piece may still be waiting. */
  private end(fragments: Fragments) {
    const { timer } = this;
    setImmediate(() => {
      if (this.fragments && this.timer === timer) this.write(fragments);
    });
  }

  private write(fragments: Fragments) {
    try {
      this.files.write(exportedFile, fragments.join());
      this.abandon();
      this.report({ code: 201 });
    } catch (error) {
      this.fail((error as Error).message);
    }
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
