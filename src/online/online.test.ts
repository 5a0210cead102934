import { expect, test, vi } from "vitest";
import type { InitMessage } from "../protocol/host.ts";
import { callAppData } from "./receiver.ts";
import { rowsOf } from "./shownData.ts";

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
  callAppData(take);
  receiveDataFromApp(message);
  receiveDataFromApp(later);
  vi.advanceTimersByTime(500);
  expect(take.mock.calls.slice(2)).toEqual([[later]]);
});

test("no secret is shown", () => {
  const login = { username: "anna", password: "p1", user: [{ pwd: "p2" }], sessionId: "s1", token: "", port: 8337 };
  const rows = rowsOf("httpInfo", login);
  expect(rows).toEqual([
    ["username", "anna"],
    ["password", "••••••"],
    ["user", "0: pwd: ••••••"],
    ["sessionId", "••••••"],
    ["token", ""],
    ["port", "8337"],
  ]);
  expect([rowsOf("appType", "app"), rowsOf("rootNode", {}), rowsOf("httpInfo", null)]).toEqual([
    [["appType", "app"]],
    [["rootNode", "–"]],
    [["httpInfo", "–"]],
  ]);
});
