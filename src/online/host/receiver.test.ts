/*
 * Checks with fake timers when callAppData hands over the shell's message. The second half builds
 * on the message that the first has left in the module.
 */
import { expect, test, vi } from "vitest";
import type { InitMessage } from "../../protocol/host.ts";
import { callAppData } from "./receiver.ts";

test("the shell's message is handed over after a moment, and also when it comes late", () => {
  vi.useFakeTimers();
  const { receiveDataFromApp } = globalThis as unknown as { receiveDataFromApp(message: InitMessage): void };
  const message = { code: 60000 } as InitMessage;
  const take = vi.fn();
  callAppData(take);
  vi.advanceTimersByTime(500);
  receiveDataFromApp(message);
  expect(take.mock.calls).toEqual([[null], [message]]);

  const later = { code: 60000, body: {} } as InitMessage;
  // Nobody waits now, so neither arrival calls take; only the timer does, with the newest message.
  callAppData(take);
  receiveDataFromApp(message);
  receiveDataFromApp(later);
  vi.advanceTimersByTime(500);
  expect(take.mock.calls.slice(2)).toEqual([[later]]);
});
