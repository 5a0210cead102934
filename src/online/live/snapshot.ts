import dayjs from "dayjs";
import { onUnmounted } from "vue";
import { appBridge, isInApp } from "../host/bridge.ts";
import { useHostCallback } from "../host/callbacks.ts";
import { clickLink } from "../kit/mediaUtils.ts";
import { toast } from "../kit/toasts.ts";
import { jpegOf } from "../player/still.ts";
import { t } from "../texts/catalogue.ts";
import { type ChannelEntry, videoOf } from "./entry.ts";

const LONGEST_SIDE = 1280;
const QUALITY = 0.85;
const PIECE = 24_576;
/** In ms. */
const PIECE_GAP = 50;
const PATIENCE = 12_000;

/** Gives the way to save a channel's picture: in the phone's album, or as a browser's download. */
export function useSnapshot() {
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** The shell groups pieces by the file's name, which two snapshots of one second share. */
  let sending = Promise.resolve();
  const fail = (text = "") => toast(t("realVideo.snapshotFail") + (text && t("punctuation.reason", { text })));

  useHostCallback("callJSResult_snapshot", ({ code, msg }) => {
    clearTimeout(timer);
    if (Number(code) === 200) toast(t("realVideo.snapshotSaved"));
    else fail(msg);
  });
  onUnmounted(() => clearTimeout(timer));

  async function send(fileName: string, text: string) {
    clearTimeout(timer);
    timer = setTimeout(() => fail(), PATIENCE);
    const total = Math.max(1, Math.ceil(text.length / PIECE));
    for (let index = 0; index < total; index++) {
      appBridge.sendMessage(70017, { fileName, index, total, chunk: text.slice(index * PIECE, (index + 1) * PIECE) });
      await new Promise((resolve) => setTimeout(resolve, PIECE_GAP));
    }
  }

  return (entry: ChannelEntry) => {
    if (entry.closed) return toast(t("realVideo.snapshotClosed"));
    if (entry.error || entry.loading) return toast(t("realVideo.noVideoData"));
    try {
      const picture = takePicture(entry);
      const fileName = `snapshot_CH${entry.channel}_${dayjs().format("YYYYMMDD_HHmmss")}.jpg`;
      if (isInApp()) {
        sending = sending.then(() => send(fileName, picture.replace(/^data:image\/\w+;base64,/, "")));
      } else {
        clickLink({ href: picture, download: fileName });
        toast(t("realVideo.snapshotSaved"));
      }
    } catch {
      clearTimeout(timer);
      fail();
    }
  };
}

function takePicture(entry: ChannelEntry): string {
  const video = videoOf(entry);
  const canvas = video?.parentElement?.querySelector<HTMLCanvasElement>("[data-flv-host] canvas");
  const source = canvas?.width ? canvas : video;
  const [width, height] = canvas?.width ? [canvas.width, canvas.height] : [video?.videoWidth, video?.videoHeight];
  if (!source || !width || !height) throw new Error("The tile shows no picture");
  const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height));
  const scaled = (side: number) => Math.max(1, Math.round(side * scale));
  return jpegOf(source, { width: scaled(width), height: scaled(height) }, QUALITY);
}
