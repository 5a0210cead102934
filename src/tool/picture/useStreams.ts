import { onBeforeUnmount } from "vue";
import type { VideoEvents } from "../../protocol/host.ts";
import { H264, H265 } from "../../protocol/recorder/transfer.ts";
import { provideCallback } from "../host/answers.ts";
import { postAN } from "../host/postAN.ts";
import { getByteLength } from "../kit/byteLength.ts";
import { isOnWifi } from "../startQuery.ts";

/** The host needs this long to free its stream servers; a channel that is opened earlier stays dark. */
const REOPEN_TIME = 800;

/** A packet of three hex digits or fewer doesn't show that its stream flows. */
export const hasData = (hex: string) => getByteLength(hex.slice(0, 4)) > 3;

/** Sound goes on when a camera has no picture. */
export const isPicture = (hex: string, type: number) => (type === H264 || type === H265) && hasData(hex);

/**
 * Opens and closes the live streams of a component, and closes them when it goes. Every `open` and `close` outdates
 * all steps that still wait.
 *
 *     streams.receive(1, (hex, type, cameAt) => video.feed(0, hex, type, cameAt));
 *     streams.open(500, () => streams.request([{ ch: 1, streamType: 1 }]));
 *
 *     streams.open(500, () => streams.hold(openLiveSocket(0, take)));
 */
export function useStreams() {
  let sequence = 0;
  let isGone = false;
  let isRequested = false;
  const sockets: (() => void)[] = [];
  const callbacks = new Map<number, () => void>();

  /** A further step of the open that is under way. */
  function later(ms: number, run: () => void) {
    const own = sequence;
    setTimeout(() => own === sequence && !isGone && run(), ms);
  }

  function end(tellsHost: boolean) {
    sequence++;
    for (const closeSocket of sockets.splice(0)) closeSocket();
    if (tellsHost) postAN.ANsendVideo({}, 3);
    isRequested = false;
  }

  onBeforeUnmount(() => {
    isGone = true;
    end(isRequested);
    for (const remove of callbacks.values()) remove();
  });

  return {
    /** Starts to open after a delay. Streams that are open end first. */
    open(delay: number, run: () => void) {
      const wait = isRequested ? Math.max(delay, REOPEN_TIME) : delay;
      end(isRequested);
      later(wait, run);
    },
    later,

    /** Asks the host for these channels of the recorder, counted from 1. */
    request(slots: Readonly<VideoEvents[2]["playArr"]>) {
      isRequested = true;
      // Reactive records can't be posted.
      postAN.ANsendVideo({ playArr: slots.map((slot) => ({ ...slot })) }, 2);
    },

    /** Takes what the host delivers of a channel. Its frame kind is 0 for a key frame and -1 when unknown. */
    receive(
      ch: number,
      take: (hex: string, payloadType: number, cameAt: number, channel: number, frameKind: number) => void,
    ) {
      const remove = provideCallback(
        `callJSResult_realVideoStream_${ch}`,
        (_code, hex, payloadType, channel, kind, cameAt = Date.now()) =>
          take(hex, Number(payloadType), cameAt, Number(channel), kind),
      );
      callbacks.set(ch, remove);
    },

    /** Keeps a media socket, by the function that closes it, until the streams close. */
    hold(closeSocket: () => void) {
      sockets.push(closeSocket);
    },
    hasSocket: () => sockets.length > 0,

    /** The host can only close all its streams at once, and their sound with them. */
    close: () => end(isRequested || isOnWifi()),
  };
}
