/*
 * Draws a stored picture on an off-screen canvas and looks for a QR code in its pixels.
 */
import { readFile } from "./files.ts";

/** The code in a stored picture, or null. */
export async function readPicture(path: string): Promise<string | null> {
  const picture = await createImageBitmap(await readFile(path));
  const context = new OffscreenCanvas(picture.width, picture.height).getContext("2d");
  if (!context) return null;
  context.drawImage(picture, 0, 0);
  const { decodeQR } = await import("qr/decode.js");
  try {
    return decodeQR(context.getImageData(0, 0, picture.width, picture.height), { effort: 8, timeLimit: 2000 });
  } catch {
    // decodeQR throws when it finds no code, so that reads as null.
    return null;
  }
}
