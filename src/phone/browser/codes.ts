import type { ReadInputBarcodeFormat } from "zxing-wasm/reader";
import readerModule from "zxing-wasm/reader/zxing_reader.wasm?url";
import type { Scan } from "../phone.ts";
import { readFile } from "./files.ts";

const FORMATS: Record<string, ReadInputBarcodeFormat> = {
  qrCode: "QRCode",
  barCode: "AllLinear",
  datamatrix: "DataMatrix",
  pdf417: "PDF417",
};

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
  const options = { formats: kinds.flatMap((kind) => FORMATS[kind] ?? []), maxNumberOfSymbols: 1 };
  const canvas = new OffscreenCanvas(1, 1);
  const context = canvas.getContext("2d", { willReadFrequently: true }) as OffscreenCanvasRenderingContext2D;

  return async (picture: CanvasImageSource, width: number, height: number): Promise<Scan | null> => {
    Object.assign(canvas, { width, height });
    // What is transparent would read as black.
    context.fillStyle = "#fff";
    context.fillRect(0, 0, width, height);
    context.drawImage(picture, 0, 0);
    const [code] = await readBarcodes(context.getImageData(0, 0, width, height), options);
    return code ? { result: code.text, scanType: code.format, charSet: "utf-8", path: "" } : null;
  };
}

/** The code in a stored picture, or null. */
export async function readPicture(path: string): Promise<Scan | null> {
  const [read, picture] = await Promise.all([loadReader(), readFile(path).then((file) => createImageBitmap(file))]);
  const scan = await read(picture, picture.width, picture.height).finally(() => picture.close());
  return scan && { ...scan, path };
}
