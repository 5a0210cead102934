import { createApp, h } from "vue";
import { type WriteInputBarcodeFormat as Format, prepareZXingModule, writeBarcode } from "zxing-wasm/writer";
import writerModule from "zxing-wasm/writer/zxing_writer.wasm?url";
import CodeReader from "../src/phone/browser/CodeReader.vue";
import { readPicture } from "../src/phone/browser/codes.ts";

prepareZXingModule({ overrides: { locateFile: () => writerModule } });

const write = async (code: string, format: Format) =>
  createImageBitmap((await writeBarcode(code, { format, scale: 4 })).image as Blob);

/**
 * A code as a camera sees it: turned by some degrees, on a label, on something grey, with another code in its corner,
 * which is read however it lies. `aside` is from the middle to the code's, in pixels.
 */
async function draw(code: string, format: Format, turn = 2, aside = 0) {
  const label = await write(`${code} `, format);
  const other = await write("864394040012345", "QRCode");
  const canvas = Object.assign(document.createElement("canvas"), { width: 1280, height: 720 });
  const context = canvas.getContext("2d") as CanvasRenderingContext2D;
  const repaint = () => {
    context.resetTransform();
    context.fillStyle = "#999";
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.translate(canvas.width / 2, canvas.height / 2);
    context.rotate((turn * Math.PI) / 180);
    context.drawImage(label, aside - label.width / 2, -label.height / 2);
    context.drawImage(other, -500, -300);
  };
  repaint();
  return { canvas, repaint };
}

const read = {
  picture: async (...label: Parameters<typeof draw>) => readPicture((await draw(...label)).canvas.toDataURL()),
  emptyPicture: () => readPicture(document.createElement("canvas").toDataURL()),

  /** Gives the code, and whether the camera is off afterwards. */
  async camera(...label: Parameters<typeof draw>) {
    const { canvas, repaint } = await draw(...label);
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
