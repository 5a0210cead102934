import { encodeQR } from "qr";
import { createApp, h } from "vue";
import CodeReader from "../src/phone/browser/CodeReader.vue";
import { readPicture } from "../src/phone/browser/readPicture.ts";

/** A code as a camera sees it: turned, on a label, on something grey. */
function draw(code: string) {
  const canvas = document.createElement("canvas");
  const context = canvas.getContext("2d") as CanvasRenderingContext2D;
  canvas.width = canvas.height = 600;
  const repaint = () => {
    context.resetTransform();
    context.fillStyle = "#999";
    context.fillRect(0, 0, 600, 600);
    context.setTransform(12, 2, -2, 12, 140, 100);
    for (const [y, row] of encodeQR(code, "raw", { border: 4 }).entries())
      for (const [x, dark] of row.entries()) {
        context.fillStyle = dark ? "#222" : "#eee";
        context.fillRect(x, y, 1.1, 1.1);
      }
  };
  repaint();
  return { canvas, repaint };
}

const read = {
  picture: (code: string) => readPicture(draw(code).canvas.toDataURL()),
  emptyPicture: () => readPicture(document.createElement("canvas").toDataURL()),

  /** Gives the code, and whether the camera is off afterwards. */
  camera(code: string) {
    const { canvas, repaint } = draw(code);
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
