/*
 * Starts real sample platforms and asks the media socket for still pictures and video as a device
 * tool would. What arrives is compared with the same snapshots and clip that the server reads
 * from, so no expected bytes are stored here.
 */
import { on, once } from "node:events";
import { expect, onTestFinished, test } from "vitest";
import { WebSocket } from "ws";
import { platformAddresses } from "../../protocol/platform/address.ts";
import { pant } from "../../protocol/platform/frame.ts";
import { ACKNOWLEDGEMENT, getBodyVideo, setBodyQLMediaServer } from "../../protocol/platform/media.ts";
import { bytesToHex } from "../../protocol/recorder/hex.ts";
import { subStream } from "../recorder/clip.ts";
import { snapshots } from "../recorder/snapshots.ts";
import { type SamplePlatform, startSamplePlatform } from "./platform.ts";
import type { SampleUser } from "./users.ts";

test("pictures and live video, for a session only, also beside another platform", async () => {
  // The first platform merely holds its ports while the second, which is the one asked, has to
  // find others. Both are closed when the test ends.
  const [, platform] = [await startSamplePlatform(), await startSamplePlatform()].map((started) => {
    onTestFinished(() => started.close());
    return started;
  }) as [SamplePlatform, SamplePlatform];
  const { videoIP } = platformAddresses({ ip: "http://127.0.0.1", port: String(platform.port) });
  const session = platform.sessions.open(platform.users[0] as SampleUser, "messages");
  const strDeviceID = platform.vehicles.find(({ online }) => online)?.deviceId;

  async function ask(nChn: number, nStream: number, count: number, sessionId: string = session) {
    const socket = new WebSocket(`ws://${videoIP}/ws`);
    await once(socket, "open");
    socket.send(setBodyQLMediaServer(0, { strDeviceID, nChn, nStream, sessionId }));
    const received = [];
    // Acknowledges each message before counting it, and leaves the loop at the wanted count.
    for await (const [data] of on(socket, "message")) {
      socket.send(pant(ACKNOWLEDGEMENT));
      if (received.push(getBodyVideo(data).StreamData) === count) break;
    }
    socket.close();
    return received;
  }

  // Channel 2 is the snapshot at index 1, as pictures count from 1.
  expect(await ask(2, 5, 1)).toEqual([snapshots[1]?.toString("base64")]);
  // A channel without a snapshot, like a refused session below, arrives as empty StreamData.
  expect(await ask(9, 5, 1)).toEqual([""]);
  expect(await ask(2, 5, 1, "guessed")).toEqual([""]);
  // Thirty pictures exceed the 25 that the server sends unacknowledged, so this also proves that
  // acknowledgements are counted.
  expect(await ask(0, 1, 30)).toEqual(subStream.pictures.slice(0, 30).map(({ data }) => bytesToHex(data)));
});
