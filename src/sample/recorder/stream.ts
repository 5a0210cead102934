import { connect, type Socket } from "node:net";
import { G711A, PacketWriter } from "../../protocol/recorder/transfer.ts";
import { type Clip, PICTURE_TIME, takeApart } from "./clip.ts";

/** One picture's time of a soft hum. */
export const hum = Uint8Array.from({ length: 8 * PICTURE_TIME }, (_, index) => (index % 80 < 40 ? 0xf5 : 0x75));

/** Some recorders send the parameter sets in a frame of their own: here one camera does. */
const SETS_APART = 1;

export interface StreamOrder {
  address: string;
  port: number;
  /** The recorder's own end, so that the receiver knows who comes. */
  localAddress?: string;
  channel: number;
  /** Without it the stream is sound alone. */
  clip?: Clip;
  sound: boolean;
  /** How many pictures; without it the stream goes on until the receiver ends it. */
  count?: number;
  /** 1 is real time. */
  speed: number;
}

/** Connects to the receiver and sends the clip over and over. */
export function sendStream({ address, port, localAddress, channel, clip, sound, count, speed }: StreamOrder): Socket {
  const socket = connect({ host: address, port, localAddress, noDelay: true });
  const writer = new PacketWriter();
  const total = count ?? Number.POSITIVE_INFINITY;
  let timer: NodeJS.Timeout | undefined;
  let began = 0;
  let sent = 0;

  const write = (payloadType: number, dataType: number, data: Uint8Array) => {
    const timestamp = sent * PICTURE_TIME;
    for (const packet of writer.write({ channel, payloadType, dataType, timestamp, data })) socket.write(packet);
  };
  const sendDue = () => {
    const due = 1 + ((performance.now() - began) / PICTURE_TIME) * speed;
    for (; sent < Math.min(due, total) && !socket.writableNeedDrain; sent++) {
      const picture = clip?.pictures[sent % clip.pictures.length];
      if (clip && picture) {
        const frames = channel === SETS_APART ? takeApart(picture.data, clip.payloadType) : [picture.data];
        for (const data of frames) write(clip.payloadType, picture.isKey ? 0 : 1, data);
      }
      if (sound) write(G711A, 3, hum);
    }
    if (sent >= total) socket.end();
  };

  socket.once("connect", () => {
    began = performance.now();
    timer = setInterval(sendDue, PICTURE_TIME);
    sendDue();
  });
  socket.on("drain", sendDue);
  socket.on("error", () => {});
  socket.once("close", () => clearInterval(timer));
  socket.resume();
  return socket;
}
