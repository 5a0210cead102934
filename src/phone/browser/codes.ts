import type { ReadInputBarcodeFormat, ReadResult } from "zxing-wasm/reader";
import readerModule from "zxing-wasm/reader/zxing_reader.wasm?url";
import type { Scan } from "../phone.ts";
import { readFile } from "./files.ts";

const FORMATS: Record<string, ReadInputBarcodeFormat> = {
  qrCode: "QRCode",
  barCode: "AllLinear",
  datamatrix: "DataMatrix",
  pdf417: "PDF417",
};

/** A photo of more pixels would hold up the page, so it is searched for one kind of code after the other. */
const AT_ONCE = 4_000_000;
/** By how many degrees a picture is turned in which no code is found. */
const TURNS = [8, -8, 16, -16, 24, -24, 32, -32, 40, -40];
/** The longest side of such a copy, in pixels, and how long they are looked at, in ms. */
const TURNED_SIDE = 2500;
const LONGEST_SEARCH = 3000;

/** Left to itself, the library would fetch its module from another host. */
const overrides = { locateFile: () => readerModule };

/** Loads the library, and gives a function that finds a code of these kinds in a picture or in a video's frame. */
export async function loadReader(kinds = Object.keys(FORMATS)) {
  const { prepareZXingModule, purgeZXingModule, readBarcodes } = await import("zxing-wasm/reader");
  try {
    await prepareZXingModule({ overrides, fireImmediately: true });
  } catch (failure) {
    purgeZXingModule(); // or the next scan would fail the same way
    throw failure;
  }
  const formats = kinds.flatMap((kind) => FORMATS[kind] ?? []);
  const canvas = new OffscreenCanvas(1, 1);
  const context = canvas.getContext("2d", { willReadFrequently: true }) as OffscreenCanvasRenderingContext2D;

  /** `turn` is in degrees. Of several codes the one nearest to the middle counts, as that is where the user aims. */
  return async (picture: CanvasImageSource, width: number, height: number, turn = 0): Promise<Scan | null> => {
    Object.assign(canvas, { width, height });
    // What is transparent would read as black.
    context.fillStyle = "#fff";
    context.fillRect(0, 0, width, height);
    context.translate(width / 2, height / 2);
    context.rotate((turn * Math.PI) / 180);
    context.drawImage(picture, -width / 2, -height / 2, width, height);
    const pixels = context.getImageData(0, 0, width, height);
    const codes: ReadResult[] = [];
    for (const part of width * height > AT_ONCE ? formats.map((format) => [format]) : [formats]) {
      await new Promise((resolve) => setTimeout(resolve)); // the page goes on meanwhile
      const found = await readBarcodes(pixels, { formats: part });
      // Bars that are cut at a slant read as a few digits of this kind.
      codes.push(...found.filter(({ format, text }) => format !== "ITF" || text.length >= 8));
    }
    const toMiddle = ({ position: { topLeft, bottomRight } }: ReadResult) =>
      Math.hypot(topLeft.x + bottomRight.x - width, topLeft.y + bottomRight.y - height);
    const [code] = codes.sort((a, b) => toMiddle(a) - toMiddle(b));
    return code ? { result: code.text.trim(), scanType: code.format, charSet: "utf-8", path: "" } : null;
  };
}

/** The code in a stored picture, or null. */
export async function readPicture(path: string): Promise<Scan | null> {
  const [read, picture] = await Promise.all([loadReader(), readFile(path).then((file) => createImageBitmap(file))]);
  try {
    const scan = (await read(picture, picture.width, picture.height)) ?? (await readTurned(picture));
    return scan && { ...scan, path };
  } finally {
    picture.close();
  }
}

/** Bars are read only if they stand nearly upright or lie nearly level, the flatter the code the more so. */
async function readTurned(picture: ImageBitmap): Promise<Scan | null> {
  const read = await loadReader(["barCode", "pdf417"]);
  const scale = Math.min(1, TURNED_SIDE / Math.max(picture.width, picture.height));
  const end = performance.now() + LONGEST_SEARCH;
  for (const turn of TURNS) {
    const scan = await read(picture, picture.width * scale, picture.height * scale, turn);
    if (scan || performance.now() > end) return scan;
  }
  return null;
}
