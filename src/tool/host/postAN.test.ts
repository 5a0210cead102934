// @vitest-environment happy-dom
import { createPinia, setActivePinia } from "pinia";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { insidePage } from "../../ui/phone.ts";
import { useCarStore } from "../stores.ts";
import { postAN, useRemote } from "./postAN.ts";

const post = vi.spyOn(insidePage, "postMessage").mockImplementation(() => {});
const posted = () => post.mock.calls.map(([{ data }]) => data);

beforeEach(() => {
  vi.useFakeTimers();
  post.mockClear();
  setActivePinia(createPinia());
});
afterEach(() => {
  vi.useRealTimers();
});

test("a query waits 100 ms, so a setting that follows it overtakes it", () => {
  postAN.ANSend("$WEB3VERSION");
  postAN.ANsendSetting("$DIAL,1");
  expect(posted()).toEqual([{ code: 10002, send: "$DIAL,1" }]);
  vi.advanceTimersByTime(100);
  expect(posted()[1]).toEqual({ code: 10001, send: "$WEB3VERSION" });
});

test("video requests carry a copy of their record, as text for desktop hosts", () => {
  const search = { playArr: [{ ch: 1 }] };
  postAN.ANsendVideo(search, 2);
  expect(posted()).toEqual([{ code: 10004, send: { data: search, eventId: 2 } }]);
  useCarStore().setLaunchVersion("3");
  postAN.ANsendVideo({}, 3);
  expect(posted()[1]).toEqual({ code: 10004, send: '{"data":{},"eventId":3,"str":"dov"}' });
});

test("a native host takes the calls that it knows", () => {
  const AN = { sendSelect: vi.fn() };
  vi.stubGlobal("AN", AN);
  vi.stubGlobal("webkit", { messageHandlers: { IosSendSelect: { postMessage: AN.sendSelect } } });
  postAN.ANSend("$BUS");
  postAN.ANsendSetting("$BUS,1");
  vi.unstubAllGlobals();
  expect(AN.sendSelect).toHaveBeenCalledWith("$BUS");
  expect(posted()).toEqual([{ code: 10002, send: "$BUS,1" }]);
});

test("on the platform device commands take its own connection, all else the shell", () => {
  const remote = {
    getCmd: vi.fn(),
    setCmd: vi.fn(),
    setOtherCmd: vi.fn(),
    getWsConnected: () => true,
    onLogin: () => undefined,
  };
  useRemote(remote);
  useCarStore().setDeviceId("0042");
  postAN.ANSend("$BUS");
  postAN.ANsendOtherSetting({ userName: "a", password: "digest", command: 1 }, 1);
  postAN.ANsendSelectPhoto(2);
  expect(remote.getCmd).toHaveBeenCalledWith("$BUS");
  expect(remote.setOtherCmd).toHaveBeenCalledWith(expect.objectContaining({ deviceId: "0042" }), 1);
  expect(posted()).toEqual([{ code: 10003, send: "$SNAPSHOT,2,5" }]);
});
