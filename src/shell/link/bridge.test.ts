/*
 * Checks which link each platform number gets and, for the Windows build, the messages that really
 * cross a socket. A socket.io server on the loopback address plays the recorder: the bridge's
 * calls are awaited as events on its socket, and events it emits must come back through the
 * callbacks given to the bridge. Waiting is needed in both directions, because delivery is
 * asynchronous.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { Server, type Socket } from "socket.io";
import { expect, onTestFinished, test, vi } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import type { LinkEvent, Packet, PlaybackRequest } from "../../phone/phone.ts";
import { settings } from "../edition/settings.ts";
import { createBridge } from "./bridge.ts";

test("Phones use their plug-in; a browser and a Mac have no device behind them", () => {
  const phone = useFakePhone();
  expect(createBridge(0)).toBe(phone.zanthe.plugin);
  expect(createBridge(1)).toBe(phone.zanthe.plugin);

  const bridge = createBridge(2);
  const answer = vi.fn();
  bridge.clientConnect({ ip: "", port: 0 }, answer);
  bridge.getAddress(answer);
  bridge.openIntercom({ pushUrl: "", playUrl: "", ch: 0 }, answer);
  bridge.getWifi(answer);
  // Four calls but three answers: getWifi never calls back where there is no device.
  expect(answer.mock.calls).toEqual([
    [{ code: 0 }],
    [{ address: "localhost" }],
    [{ code: "-1", msg: "intercom not supported on this platform" }],
  ]);
  expect(phone.zanthe.calls).toEqual([]);
});

test("A Windows test build talks to the LAN test server", async () => {
  // Port 0 lets the system pick a free port, so the real one is known only after "listening".
  const http = createServer().listen(0, "127.0.0.1");
  const server = new Server(http);
  onTestFinished(() => server.close());
  await once(http, "listening");
  // The address has to be replaced before the bridge is created, because createBridge reads the
  // setting at that moment.
  vi.spyOn(settings, "lanTestServer", "get").mockReturnValue(
    `http://127.0.0.1:${(http.address() as AddressInfo).port}`,
  );

  const bridge = createBridge(3);
  const [recorder] = (await once(server, "connection")) as [Socket];
  // Resolves with the arguments of the next message only. It may be called right after a send,
  // since the message can't arrive before the current code has yielded.
  const asked = () => once(recorder, "chat message");

  const events: LinkEvent[] = [];
  bridge.clientConnect({ ip: "", port: 0 }, (event) => events.push(event));
  // The answer is there at once, before anything has travelled over the socket.
  expect(events).toEqual([{ code: 0 }]);
  bridge.clientSend({ code: 36612, text: "$BUS" });
  expect(await asked()).toEqual([{ ioCode: 200, code: 36612, text: "$BUS" }]);
  const reply = { code: 200, data: { code: "0f04", data: "$BUS,1;" } };
  recorder.emit("chat message", reply);
  await vi.waitFor(() => expect(events).toEqual([{ code: 0 }, reply]));

  const packets: Packet[] = [];
  const open = () => bridge.serverCreate({ ip: "", port: 7002, channel: 2 }, (packet) => packets.push(packet));
  open();
  // Takes the request of the first opening off, so that the next wait sees the one of the second.
  await asked();
  open();
  // Opening the same channel again sends a full request again. The port and channel come from the
  // options; the other two fields are added by the bridge.
  expect(await asked()).toEqual([
    { ioCode: 200, code: 37121, text: { port: 7002, channel: 2, type: 1, streamType: 1 } },
  ]);
  const data = { channel: 2, streamDataHex: ["00", "01"], loadType: 1 };
  recorder.emit("system message 2", { code: 105, data });
  recorder.emit("system message 2", { code: 104, data });
  bridge.dowloadVideoFile({ logicalChannel: 2 } as PlaybackRequest, (packet) => packets.push(packet));
  expect(await asked()).toEqual([{ ioCode: 200, code: 37377, text: { logicalChannel: 2 } }]);
  recorder.emit("system history message", { code: 106, data });
  const packet = { code: 200, channel: 2, msg: "0001", streamType: 1 };
  // Three messages were emitted and two packets are expected, one equal to the other. The hex
  // pieces "00" and "01" arrive joined as "0001".
  await vi.waitFor(() => expect(packets).toEqual([packet, packet]));
  bridge.serversAudioStop();
  // Stopping the audio sends nothing but an ioCode, and a different one from the 200 of the
  // requests.
  expect(await asked()).toEqual([{ ioCode: 207 }]);
});
