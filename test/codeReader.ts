import { createApp, h } from "vue";
import { type WriteInputBarcodeFormat as Format, prepareZXingModule, writeBarcode } from "zxing-wasm/writer";
import writerModule from "zxing-wasm/writer/zxing_writer.wasm?url";
import CodeReader from "../src/phone/browser/CodeReader.vue";
import { readPicture } from "../src/phone/browser/codes.ts";

prepareZXingModule({ overrides: { locateFile: () => writerModule } });

/** A code as a camera sees it: a little turned, on a label, on something grey. */
async function draw(code: string, format: Format) {
  const label = await createImageBitmap((await writeBarcode(code, { format, scale: 4 })).image as Blob);
  const canvas = Object.assign(document.createElement("canvas"), { width: 1280, height: 720 });
  const context = canvas.getContext("2d") as CanvasRenderingContext2D;
  const repaint = () => {
    context.resetTransform();
    context.fillStyle = "#999";
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.translate(canvas.width / 2, canvas.height / 2);
    context.rotate(0.03);
    context.drawImage(label, -label.width / 2, -label.height / 2);
  };
  repaint();
  return { canvas, repaint };
}

const read = {
  picture: async (code: string, format: Format) => readPicture((await draw(code, format)).canvas.toDataURL()),
  emptyPicture: () => readPicture(document.createElement("canvas").toDataURL()),

  /** Gives the code, and whether the camera is off afterwards. */
  async camera(code: string, format: Format) {
    const { canvas, repaint } = await draw(code, format);
    const stream = canvas.captureStream();
    const painting = setInterval(repaint, 50);
    navigator.mediaDevices.getUserMedia = async () => stream;
    return new Promise((resolve) => {
      const onSuccess = (found: string) => {
        clearInterval(painting);
        resolve([found, stream.getTracks().every(({ readyState }) => readyState === "ended")]);
      };
      createApp(() => h(CodeReader, { onSuccess })).mount(document.body);
    });
  },
  refusedCamera() {
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException("no", "NotAllowedError"));
    return new Promise((onError) => createApp(() => h(CodeReader, { onError })).mount(document.body));
  },
};
export type Read = typeof read;
Object.assign(window, { read });
