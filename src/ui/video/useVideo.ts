import { type MaybeRefOrGetter, onMounted, onUnmounted, toValue } from "vue";
import { str2Bytes } from "../../protocol/platform/frame.ts";
import { ALAW, G711A, H264, H265 } from "../../protocol/recorder/transfer.ts";
import { type CanvasList, Player } from "./player.ts";

/** An application decodes for one page at a time: the page that comes next takes over. */
let current: Player | undefined;

/**
 * Shows video on the canvases of a component, and ends with it. Slot i is the canvas at place i of the list, which may
 * change at any time. With `count`, the number of pictures side by side, each slot decodes on its own and pictures keep
 * their aspect ratio; without it one decoder serves all slots and pictures fill their canvas.
 *
 *     const canvases = useTemplateRef<HTMLCanvasElement[]>("canvases");
 *     const video = useVideo(canvases);
 *     video.feed(0, data, 98);
 */
export function useVideo(canvases: MaybeRefOrGetter<CanvasList | null>, count?: MaybeRefOrGetter<number | undefined>) {
  current?.destroy();
  const player = new Player();
  current = player;
  let bound: CanvasList = [];
  let workers = toValue(count);
  player.playInit(bound, workers);

  function bind() {
    const list = toValue(canvases) ?? [];
    const wanted = toValue(count);
    const same =
      wanted === workers && list.length === bound.length && list.every((canvas, slot) => canvas === bound[slot]);
    if (same || player !== current) return;
    bound = [...list];
    workers = wanted;
    player.updateCanvasList(bound, workers);
  }

  onMounted(bind);
  onUnmounted(() => {
    player.destroy();
    if (player === current) current = undefined;
  });

  return {
    /** Takes the canvases now, so that their decoders are loaded when the first packet comes. */
    bind,

    /**
     * One packet, as bytes or hex text, of type 98 (H.264) or 99 (H.265). A slot's first one holds a key frame. With the
     * time at which it came, pictures that are late are left out (`lateGate.ts`).
     */
    feed(slot: number, packet: Uint8Array | string, type: number, cameAt?: number) {
      bind();
      player.play(typeof packet === "string" ? str2Bytes(packet) : packet, slot, type, cameAt);
    },

    /** One message of a platform's media socket, in slot 0. */
    websocketMessage({ nType, StreamData = "" }: { nType: number; StreamData?: string }) {
      if (nType === -1) return console.log("The stream has ended");
      bind();
      const bytes = str2Bytes(StreamData);
      if (nType === H264 || nType === H265) player.play(bytes, 0, nType);
      // Sound comes behind a header of four bytes.
      else if (nType === G711A) player.playAudio(bytes.slice(4), ALAW);
    },

    stopVideo: () => player.stop(),

    /** Lets a slot's picture stand until its next packet, whatever the decoder still has of it. */
    freeze: (slot: number) => player.freeze(slot),

    /** Makes a slot transparent until its next packet. This or `freeze` comes before another stream takes the slot. */
    clear(slot: number) {
      player.discard(slot);
      const context = player.getCanvas(slot);
      if (!context) return console.warn("No need to close");
      const { width, height } = context.canvas;
      if ("clearRect" in context) return context.clearRect(0, 0, width, height);
      context.viewport(0, 0, width, height);
      context.clearColor(0, 0, 0, 0);
      context.clear(context.COLOR_BUFFER_BIT);
    },

    /** Keeps the pictures' aspect ratio between black bars, or lets them fill their canvas. */
    contain: (flag: boolean) => player.setContain(flag),

    /** The most pictures drawn per second, over all slots; 0 is no cap. */
    cap: (fps: number) => player.setRenderFpsCap(fps),
  };
}
