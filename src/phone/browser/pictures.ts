import type { Pictures } from "../phone.ts";
import { nameOf, offerContent, readFile } from "./files.ts";
import { ask } from "./layers.ts";
import PicturePreview from "./PicturePreview.vue";

/** The longest side of a compressed picture, in pixels. */
const compressedSide = 2048;

let lastInput: HTMLInputElement | undefined;

/** Must run on a tap: a browser opens its file chooser only then. */
function pickFiles(source: "album" | "camera", multiple: boolean): Promise<File[]> {
  const input = document.createElement("input");
  Object.assign(input, { type: "file", accept: "image/*", multiple, hidden: true });
  if (source === "camera") input.capture = "environment";
  // Older browsers don't tell of a cancelled choice, so its input is still there.
  lastInput?.remove();
  // In the page, as WebKit clears away an input that nothing holds, also while its chooser is open.
  lastInput = document.body.appendChild(input);
  const picked = new Promise<File[]>((resolve, reject) => {
    input.onchange = () => resolve([...(input.files ?? [])]);
    input.oncancel = () => reject({ errMsg: "chooseImage:fail cancel" });
    input.click();
  });
  return picked.finally(() => input.remove());
}

async function compress(file: File): Promise<Blob> {
  const picture = await createImageBitmap(file).catch(() => undefined);
  if (!picture) return file; // a format that the browser can't draw
  const scale = Math.min(1, compressedSide / Math.max(picture.width, picture.height));
  const canvas = new OffscreenCanvas(picture.width * scale, picture.height * scale);
  const context = canvas.getContext("2d") as OffscreenCanvasRenderingContext2D;
  // What is transparent would become black.
  context.fillStyle = "#fff";
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  const smaller = await canvas.convertToBlob({ type: "image/jpeg", quality: 0.8 });
  return smaller.size < file.size ? smaller : file;
}

export const pictures: Pictures = {
  async chooseImage({ count = 1, sourceType = ["album"], sizeType = [] }) {
    const source = sourceType.includes("album") ? "album" : "camera";
    const picked = (await pickFiles(source, count > 1)).slice(0, count);
    const pictures = sizeType.join() === "compressed" ? await Promise.all(picked.map(compress)) : picked;
    const tempFiles = pictures.map((picture) => ({ path: URL.createObjectURL(picture), size: picture.size }));
    return { tempFilePaths: tempFiles.map(({ path }) => path), tempFiles };
  },

  canShow: (path) =>
    new Promise((resolve) => {
      const image = new Image();
      image.onload = () => resolve(true);
      image.onerror = () => resolve(false);
      image.src = path;
    }),

  preview({ urls, current, actions = [] }) {
    ask(PicturePreview, { urls, current, actions }, undefined);
  },

  async saveToAlbum(path) {
    const content = await readFile(path);
    // A picture that was chosen has no name of its own.
    offerContent(path.startsWith("blob:") ? "picture.jpg" : nameOf(path), content);
  },
};
