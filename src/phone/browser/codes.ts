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
/**
 * By how many degrees a smaller copy of a picture is turned in which no code covers the middle. Unturned it may show a
 * PDF417 that is lost in the noise of the large one.
 */
const TURNS = [8, -8, 0, 16, -16, 24, -24, 32, -32, 40, -40];
/** The longest side of such a copy, in pixels, and how long they are looked at, in ms. */
const TURNED_SIDE = 2500;
const LONGEST_SEARCH = 3000;

/** Left to itself, the library would fetch its module from another host. */
const overrides = { locateFile: () => readerModule };

export interface Found {
  scan: Scan;
  /** From the picture's middle to the code, in widths of the picture: 0 where it covers the middle. */
  distance: number;
}

const distanceTo = (ends: number[], place: number) => Math.max(Math.min(...ends) - place, place - Math.max(...ends), 0);

function distanceOf({ position, format, extra }: ReadResult, { width, height }: ImageData) {
  const corners = [position.topLeft, position.topRight, position.bottomLeft, position.bottomRight];
  const [xs, ys] = [corners.map(({ x }) => x), corners.map(({ y }) => y)];
  // A PDF417 that lies askew may give a wrong text, which takes all of its error correction: the search goes on.
  const doubt = format === "PDF417" && extra.includes('"UEC":0.00') ? 0.001 : 0;
  return Math.hypot(distanceTo(xs, width / 2), distanceTo(ys, height / 2)) / width + doubt;
}

/** Of several codes the one nearest to the middle counts, as that is where the user aims. */
export const nearer = (one: Found | null, other: Found | null) =>
  !one || (other && other.distance < one.distance) ? other : one;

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

  /** `turn` is in degrees. */
  return async (picture: CanvasImageSource, width: number, height: number, turn = 0): Promise<Found | null> => {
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
    return codes
      .map((code) => ({
        scan: { result: code.text.trim(), scanType: code.format, charSet: "utf-8", path: "" },
        distance: distanceOf(code, pixels),
      }))
      .reduce(nearer, null);
  };
}

/** The code in a stored picture, or null. */
export async function readPicture(path: string): Promise<Scan | null> {
  const [read, picture] = await Promise.all([loadReader(), readFile(path).then((file) => createImageBitmap(file))]);
  try {
    const found = await read(picture, picture.width, picture.height);
    const nearest = found?.distance === 0 ? found : nearer(found, await readTurned(picture));
    return nearest && { ...nearest.scan, path };
  } finally {
    picture.close();
  }
}

/** Bars are read only if they stand nearly upright or lie nearly level, the flatter the code the more so. */
async function readTurned(picture: ImageBitmap): Promise<Found | null> {
  const read = await loadReader(["barCode", "pdf417"]);
  const scale = Math.min(1, TURNED_SIDE / Math.max(picture.width, picture.height));
  const end = performance.now() + LONGEST_SEARCH;
  let nearest: Found | null = null;
  for (const turn of TURNS) {
    nearest = nearer(nearest, await read(picture, picture.width * scale, picture.height * scale, turn));
    if (nearest?.distance === 0 || performance.now() > end) break;
  }
  return nearest;
}
