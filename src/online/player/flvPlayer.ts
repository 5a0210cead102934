import { FlvReader } from "../../protocol/platform/flv.ts";
import { ALAW, G711A } from "../../protocol/recorder/transfer.ts";
import { Player } from "../../ui/video/player.ts";
import { t } from "../texts/catalogue.ts";
import { imgList, lineIcon } from "./imgList.ts";
import { createLateness } from "./lateness.ts";
import { AHEAD, createPictureGate } from "./pictureGate.ts";

export { preloadDecoder } from "../../ui/video/preload.ts";

interface Options {
  url: string;
  hasAudioButton?: boolean;
  /** Where the pictures come ever later, a new connection begins with the newest ones. */
  isLive?: boolean;
  /** The first picture is shown. */
  onPlay(): void;
  onError(): void;
}

/** For the first picture, and between two messages, in ms. */
const PATIENCE = 60_000;

export type FlvPlayer = ReturnType<typeof playFlv>;

/** Plays FLV from a WebSocket into a container, with the application's own decoder. It starts muted. */
export function playFlv(container: HTMLElement, { url, hasAudioButton, isLive, onPlay, onError }: Options) {
  const canvas = container.appendChild(Object.assign(document.createElement("canvas"), { width: 0, height: 0 }));
  const button = hasAudioButton ? container.appendChild(document.createElement("button")) : undefined;
  const player = new Player();
  let timer = setTimeout(fail, PATIENCE);
  let pictures = 0;
  /** How many there are once the decoder has given all that it still had of the connection before. */
  let former = 0;
  let userPaused = false;
  let isMuted = true;
  const gate = createPictureGate(({ data, payloadType }) => player.play(data, 0, payloadType));
  const lateness = createLateness();

  player.playInit([canvas]);
  player.onDecoded = () => gate.decoded();
  player.onPicture = (width, height) => {
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
    if (pictures++ === 0) queueMicrotask(onPlay);
  };

  function connect() {
    const reader = new FlvReader();
    // What a window has opened ends with it. After `close()` alone the browser waits for the server's answer, behind all
    // old pictures that are still on their way, and those would hold up the next connection.
    const frame = document.body.appendChild(Object.assign(document.createElement("iframe"), { hidden: true }));
    const socket = new ((frame.contentWindow ?? window) as typeof window).WebSocket(url);
    socket.binaryType = "arraybuffer";
    socket.onclose = fail;
    socket.onmessage = ({ data }) => {
      if (pictures > 0) {
        clearTimeout(timer);
        timer = setTimeout(fail, PATIENCE);
      }
      try {
        for (const packet of reader.read(new Uint8Array(data))) {
          if (packet.payloadType === G711A) {
            if (!isMuted && !userPaused) player.playAudio(packet.data, ALAW);
            continue;
          }
          if (isLive && lateness.isBehind(packet) && pictures > former) return reconnect();
          gate.take(packet, userPaused);
        }
      } catch {
        fail();
      }
    };
    return () => {
      Object.assign(socket, { onclose: null, onmessage: null }).close();
      frame.remove();
    };
  }
  let closeSocket = connect();

  /** The last picture stays until the first new one. */
  function reconnect() {
    disconnect();
    former = pictures + AHEAD;
    lateness.restart();
    gate.restart();
    timer = setTimeout(fail, PATIENCE);
    closeSocket = connect();
  }

  function disconnect() {
    clearTimeout(timer);
    closeSocket();
  }

  function fail() {
    disconnect();
    onError();
  }

  function setMuted(flag: boolean) {
    isMuted = flag;
    if (!flag) player.wakeSound();
    button?.setAttribute("aria-label", t("realVideo.listen"));
    button?.setAttribute("aria-pressed", String(!flag));
    button?.style.setProperty("background-image", `url("${lineIcon(flag ? imgList.mute1 : imgList.audio)}")`);
  }
  setMuted(true);
  button?.addEventListener("click", () => setMuted(!isMuted));

  return {
    pictures: () => pictures,
    setMuted,
    setPaused(flag: boolean) {
      userPaused = flag;
    },
    destroy() {
      disconnect();
      // The canvas goes first: only then does the player give up its drawing context.
      container.replaceChildren();
      player.destroy();
    },
  };
}
