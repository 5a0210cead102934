/*
 * Serves still pictures and looping clips over WebSocket. The first message on a connection is
 * decoded as the request, and a wrong code or a fault closes the connection. Session and vehicle
 * are then checked against the platform given to the constructor, before a snapshot goes out or a
 * timer starts to send the clip at the pace of the receiver's acknowledgements.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import type { MessageInitShape } from "@bufbuild/protobuf";
import { type WebSocket, WebSocketServer } from "ws";
import { resBuffer } from "../../protocol/platform/frame.ts";
import {
  QlcsMediaResponseSchema,
  type QlcsRealtimePreviewRequest,
  QlcsRealtimePreviewRequestSchema,
} from "../../protocol/platform/gen/media_pb.ts";
import { ACKNOWLEDGEMENT, mediaCodes, ONE_PICTURE, SUB_STREAM } from "../../protocol/platform/media.ts";
import { codes, decodeData, encodeData } from "../../protocol/platform/messages.ts";
import { bytesToHex } from "../../protocol/recorder/hex.ts";
import { serverOptions } from "../../protocol/serverOptions.ts";
import { mainStream, PICTURE_TIME, subStream } from "../recorder/clip.ts";
import { snapshots } from "../recorder/snapshots.ts";
import type { Platform } from "./answers.ts";
import { CHANNELS } from "./fleet.ts";
import { sees } from "./users.ts";

/** A receiver that is this many frames behind with its acknowledgements gets no more until it catches up. */
const WINDOW = 25;

/** The platform's server of live video and single pictures for the device tool. One socket serves one request. */
export class MediaServer {
  /**
   * Stays 0 until start has resolved; then it is the port really bound, also when start was given
   * 0.
   */
  port = 0;
  private readonly platform: Platform;
  /**
   * Plain HTTP requests are told with 426 to upgrade.
   */
  private readonly server = createServer(serverOptions, (_, response) => response.writeHead(426).end());
  private readonly sockets = new WebSocketServer({ server: this.server, path: "/ws" });

  constructor(platform: Platform) {
    this.platform = platform;
  }

  close() {
    // Closing the WebSocket server leaves its clients connected, so they are ended first.
    for (const client of this.sockets.clients) client.terminate();
    this.sockets.close();
    this.server.close();
  }

  async start(port: number, host: string) {
    this.sockets.on("connection", (client) => {
      // An error event without a listener would be thrown and could end the process.
      client.on("error", () => {});
      // Taken once, so that later messages reach only the listener for acknowledgements.
      client.once("message", (data: Buffer) => {
        const { code, body, fault } = decodeData(data, QlcsRealtimePreviewRequestSchema);
        if (code === codes.preview && !fault) this.answer(client, body as QlcsRealtimePreviewRequest);
        else client.close();
      });
    });
    this.server.listen(port, host);
    // The WebSocket server passes on the listening event of its HTTP server; before that there is
    // no address to read.
    await once(this.sockets, "listening");
    this.port = (this.server.address() as AddressInfo).port;
  }

  private answer(client: WebSocket, { strDeviceID, nChn, nStream, userData, sessionId }: QlcsRealtimePreviewRequest) {
    const send = (record: MessageInitShape<typeof QlcsMediaResponseSchema>) =>
      client.send(
        encodeData(
          mediaCodes[0],
          Object.assign(record, { nUserData: userData, nChn, nStream }),
          QlcsMediaResponseSchema,
        ),
      );

    // An unknown session, an offline vehicle and one the user may not see get the same reply, so
    // it doesn't tell which it was.
    const user = this.platform.sessions.use(sessionId, "messages")?.user;
    const vehicle = this.platform.vehicles.find(({ deviceId }) => deviceId === strDeviceID);
    if (!user || !vehicle?.online || !sees(user, vehicle)) return send({ code: 1, msg: "no such device online" });
    // Pictures count the channels from 1, video from 0.
    if (nStream === ONE_PICTURE) return send({ StreamData: snapshots[nChn - 1]?.toString("base64") });
    // A video request for a channel from CHANNELS up gets no message, and the socket stays open.
    if (nChn >= CHANNELS) return;

    const { pictures, payloadType } = nStream === SUB_STREAM ? subStream : mainStream;
    let sent = 0;
    let acknowledged = 0;
    const timer = setInterval(() => {
      // The remainder starts the clip anew after its last picture.
      const picture = pictures[sent % pictures.length];
      // With 25 sent and none acknowledged a tick sends nothing; one acknowledgement then lets
      // picture 26 out.
      if (!picture || sent - acknowledged >= WINDOW) return;
      send({ nType: payloadType, StreamData: bytesToHex(picture.data) });
      sent++;
    }, PICTURE_TIME);
    client.on("message", (data: Buffer) => {
      if (resBuffer(data).code === ACKNOWLEDGEMENT) acknowledged++;
    });
    // Without this the timer would go on for a receiver that has left.
    client.once("close", () => clearInterval(timer));
  }
}
