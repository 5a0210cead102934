/*
 * Plays a late piece against the pause timer of an export and checks the reported codes and the
 * written bytes.
 */
import { setImmediate as nextTurn } from "node:timers/promises";
import { expect, test, vi } from "vitest";
import { FrameReader, packFrame } from "../protocol/recorder/frame.ts";
import { MessageId } from "../protocol/recorder/requests.ts";
import type { Files } from "./files.ts";
import { ParameterExport } from "./parameterFile.ts";

test("a piece that waits while the process is busy still belongs to the file", async () => {
  // setImmediate stays real: the export defers its write with it, and nextTurn waits for just
  // that.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const write = vi.fn();
  const codes: number[] = [];
  const exported = new ParameterExport({ write } as unknown as Files, ({ code }) => codes.push(code));
  const add = (text: string) => {
    const [piece] = new FrameReader().feed(packFrame(MessageId.ConfigFileReply, Buffer.from(text)));
    if (piece) exported.add(piece);
  };
  add("[a]\n");
  // The pause runs out, but the write is still deferred. The next piece sets a new timer, by which
  // the deferred step sees that it is outdated.
  vi.advanceTimersByTime(1000);
  add("b=1\n");
  await nextTurn();
  expect(codes).toEqual([203, 203]);

  vi.advanceTimersByTime(1000);
  await nextTurn();
  expect(codes).toEqual([203, 203, 201]);
  expect(Buffer.from(write.mock.lastCall?.[1]).toString()).toBe("[a]\nb=1\n");
});
