import { expect, onTestFinished, vi } from "vitest";
import type { ToolMessage, VideoEvent } from "../../src/protocol/host.ts";
import { bytesToHex } from "../../src/protocol/recorder/hex.ts";
import { Player } from "../../src/ui/video/player.ts";
import { FakeWorker } from "./fakeWorker.ts";

/** When the packet that is being delivered reached the phone. */
let cameAt: number | undefined;

/** Stands in for the decoders until the test ends; the returned list gets each packet as [slot, hex, payload type]. */
export function fakeDecoders() {
  const played: [number, string, number][] = [];
  vi.stubGlobal("Worker", FakeWorker);
  vi.spyOn(Player.prototype, "play").mockImplementation((packet, slot, type, time) => {
    // Without it a slow computer would fall behind more and more.
    if (cameAt !== undefined) expect(time).toBe(cameAt);
    played.push([slot, bytesToHex(packet), type]);
    return { e: 0, m: "Success" };
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  return played;
}

/** The video events among a page's messages. */
export const videoEvents = (posted: ToolMessage[]) =>
  posted.flatMap((message) => (message.code === 10004 ? (message.send as VideoEvent) : []));

/** Hands the page a packet of a stream with the time at which it came, as the host does. */
export function deliver(packet: (cameAt: number) => void) {
  cameAt = Date.now() - 7;
  packet(cameAt);
  cameAt = undefined;
}

/** One of a channel's live stream. */
export function deliverLive(ch: number, hex: string, payloadType = 98, frameKind = -1) {
  const take = Reflect.get(globalThis, `callJSResult_realVideoStream_${ch}`);
  deliver((cameAt) => take?.(200, hex, payloadType, ch, frameKind, cameAt));
}
