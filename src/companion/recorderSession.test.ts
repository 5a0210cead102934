/*
 * Exercises the companion's handling of a recorder from the page's API down to real sockets: the
 * link and its retries, live streams, downloads, recording lists and parameter files. Most tests
 * call start(), which links a page to a sample recorder and gathers what the page hears in one
 * events array; others drive RecorderSession, RecorderLink or awaitRecorder directly. A test bends
 * the recorder's output by replacing recorder.line, breaks connections with cut() or stop(), and
 * then polls with until(). Since events keeps its history, a test that waits for a second event
 * with the same code must empty the array first.
 */
import { once } from "node:events";
import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { type AddressInfo, connect, createServer } from "node:net";
import { join } from "node:path";
import { isDeepStrictEqual } from "node:util";
import { expect, onTestFinished, test, vi } from "vitest";
import { startCompanion, until } from "../../test/companion.ts";
import { openCompanion } from "../phone/browser/companionLink.ts";
import { createRawTcp } from "../phone/browser/rawTcp.ts";
import { createZanthe } from "../phone/browser/zanthe.ts";
import type { LinkEvent, Packet } from "../phone/phone.ts";
import { PORT_TAKEN, type Result } from "../protocol/companion.ts";
import { packFrame, parseMessage } from "../protocol/recorder/frame.ts";
import { iconv } from "../protocol/recorder/gbk.ts";
import { stringToHexArray } from "../protocol/recorder/hex.ts";
import { type DeviceReply, decode } from "../protocol/recorder/reply.ts";
import { MessageId } from "../protocol/recorder/requests.ts";
import { RecorderLink } from "./recorderLink.ts";
import { type Page, RecorderSession } from "./recorderSession.ts";
import { awaitRecorder, type StreamServer } from "./streamServer.ts";

const recorderAddress = { ip: "192.168.161.1", port: 8640 };

/**
 * Playback speed 255 selects the download branch of openRecording; the test that overrides it with
 * 1 gets packets sent to the page instead. The range lasts 45 seconds, so a download of it soon
 * ends. Tests that need one still running move the end to 16:24:30, nearly four hours after the
 * start.
 */
const recording = {
  ...{ logicalChannel: 1, avType: 0, streamType: 2, storageType: 0, startTime: "24-05-09-12-30-15" },
  ...{ endTime: "24-05-09-12-31-00", status: true, playbackMode: 0 as const, playbackSpeed: 255, serverIP: "" },
};

/**
 * Listening on port 0 lets the system choose. The port is released before it is returned, so it is
 * known to have been free but isn't reserved.
 */
async function findFreePort(): Promise<number> {
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  server.close();
  return port;
}

/** What becomes of a connection to this computer. */
function knock(port: number): Promise<string | undefined> {
  // A promise settles once, and an error comes before the close that follows it. A refused
  // connection therefore gives ECONNREFUSED, while one that was accepted and then ended gives
  // "closed". One that is accepted and held open leaves the promise pending.
  return new Promise((resolve) => {
    const socket = connect(port, "127.0.0.1");
    socket.on("error", ({ code }: NodeJS.ErrnoException) => resolve(code));
    socket.on("close", () => resolve("closed"));
  });
}

/** A page that is linked to the sample recorder. */
async function start() {
  const companion = await startCompanion();
  // Retries come 5 ms apart, which lets the tests run through a whole series of them.
  const zanthe = createZanthe(openCompanion(5));
  const events: LinkEvent[] = [];
  zanthe.clientConnect(recorderAddress, (event) => events.push(event));
  await until(() => events.length > 0);
  const codes = () => events.map(({ code }) => code);
  // Searches from the oldest event, so a code that has come before is found at once.
  const event = (code: number) => until(() => events.find((event) => event.code === code));
  /** The reply to a text query, out of a frame that came whole. */
  const ask = async (text: string) => {
    // Events before this mark don't count. The first frame after it is taken for the answer, so
    // the recorder must have nothing else to say meanwhile.
    const before = events.length;
    zanthe.clientSend({ code: MessageId.TextQuery, text });
    const frame = await until(() => events.slice(before).find(({ code }) => code === 200));
    return (decode(parseMessage(stringToHexArray(frame.data))) as DeviceReply).data;
  };
  /** Until all that the recorder has to say so far is here. */
  const settle = async () => {
    // A connection keeps its order: once the answer to this query is here, so is whatever the
    // recorder sent before it. That lets a test prove that something did not come. The answer is
    // known by its first bytes, the delimiter 7e and the message id 0f04.
    const before = events.length;
    zanthe.clientSend({ code: MessageId.TextQuery, text: "$WEB3VERSION" });
    await until(() => events.slice(before).some(({ code, data }) => code === 200 && data.startsWith("7e0f04")));
  };
  return { ...companion, zanthe, events, codes, event, ask, settle };
}

test("a query is answered, however the frame was split", async () => {
  const { recorder, ask, codes } = await start();
  expect(codes()).toEqual([0]);
  // Four chunks: the opening delimiter alone, eight bytes, the middle, and the closing delimiter
  // alone. A single 200 afterwards shows that they were joined into one frame.
  recorder.line = (frame) => [frame.slice(0, 1), frame.slice(1, 9), frame.slice(9, -1), frame.slice(-1)];
  expect(await ask("$WEB3VERSION")).toMatch(/^\$WEB3VERSION,/);
  expect(codes()).toEqual([0, 200]);
});

test("a new link takes the place of an open one, which says nothing more", async () => {
  const { recorder, zanthe, codes } = await start();
  const later: LinkEvent[] = [];
  zanthe.clientConnect(recorderAddress, (event) => later.push(event));
  await until(() => later.length > 0);
  // Said by the recorder unasked, so it belongs to neither call and shows which listener the link
  // now serves.
  recorder.say("$IOSTATE,1;");
  await until(() => later.length > 1);
  // The recorder was heard a moment ago, so the session takes over the open connection instead of
  // dialling again. Its reports now carry the second call's id, which leaves the first listener
  // with its single 0.
  expect(later).toMatchObject([{ code: 0, isKept: true }, { code: 200 }]);
  expect(codes()).toEqual([0]);
});

test("streams and downloads outlive a link that is replaced by one to the same recorder", async () => {
  const { zanthe, recorder } = await start();
  const reports: string[] = [];
  let packets = 0;
  zanthe.serverCreate({ ip: "", port: await findFreePort(), channel: 1, streamType: 1 }, () => packets++);
  await until(() => packets > 0);
  const tcpPort = await findFreePort();
  // Long enough for the download to be still running when the link is replaced below.
  const request = { ...recording, endTime: "24-05-09-16-24-30", tcpPort, udpPort: tcpPort };
  zanthe.dowloadVideoFile(request, ({ msg }) => reports.push(msg));
  await until(() => reports.length > 0);

  await new Promise((resolve) => zanthe.clientConnect(recorderAddress, resolve));
  // Asks for more than five further packets, since a few could have been under way before the link
  // was replaced.
  const before = { packets, reports: reports.length };
  await until(() => packets > before.packets + 5 && reports.length > before.reports);
  // Progress is told in numbers below 100. From 100 on they tell an end: 100 complete, 101
  // interrupted, 103 cancelled by the user.
  expect(reports.filter((report) => Number(report) >= 100)).toEqual([]);

  // The session compares hosts as text, so "localhost" counts as another recorder although it
  // leads to the same one. That closes the streams and interrupts the download, hence 101.
  zanthe.clientConnect({ ip: "localhost", port: recorder.port }, () => {});
  await until(() => reports.includes("101"));
});

test("a connection that has long been silent is replaced, as is one that stays silent when it is taken over", async () => {
  const { files } = await startCompanion();
  let opened = 0;
  // Accepts connections and stays silent, so the session hears nothing after the connection
  // itself. The counter tells a new connection from one that was taken over.
  const server = createServer(() => opened++).listen(0, "127.0.0.1");
  await once(server, "listening");
  // The session measures silence with performance.now(), so the test can set its limits to the
  // millisecond.
  const clock = vi.spyOn(performance, "now").mockReturnValue(0);
  const codes: number[] = [];
  let connection: number | undefined;
  // The inner "opened" is the rest of the result and hides the counter of that name. Results
  // without a connection number leave the last known one in place.
  const event = (_: number, { code, ...opened }: Result<"clientConnect">) => {
    codes.push(code);
    connection = opened.connection ?? connection;
  };
  const page = { event, bytes: () => {} };
  const session = new RecorderSession(page as unknown as Page, files, 5);
  onTestFinished(() => {
    clock.mockRestore();
    session.close();
    server.close();
  });
  const connect = async () => {
    // Without this the 0 of the previous call would end the wait at once.
    codes.length = 0;
    session.connect(1, { host: "127.0.0.1", port: (server.address() as AddressInfo).port });
    await until(() => codes.includes(0));
    return opened;
  };
  // The first call dials; the second comes 0 ms after the recorder was heard and takes that
  // connection over.
  expect([await connect(), await connect()]).toEqual([1, 1]);
  // Heard at 0 and now 10,000: the silence must be shorter than 10,000 ms, so the limit itself
  // already calls for a new connection.
  clock.mockReturnValue(10_000);
  expect(await connect()).toBe(2);

  // The answer to a question may be on its way, but not for ever.
  clock.mockReturnValue(20_000);
  session.send({ code: MessageId.TextSet, text: "$BUS,1", connection });
  // A second question doesn't extend the wait. The first was noted at 20,000 and nothing has been
  // heard since, so that time stands: 4,999 ms at this point is still under the 5,000 allowed, and
  // 25,000 reaches the limit.
  clock.mockReturnValue(24_999);
  session.send({ code: MessageId.TextSet, text: "$BUS,1", connection });
  expect(await connect()).toBe(2);
  clock.mockReturnValue(25_000);
  expect(await connect()).toBe(3);

  // Has to precede connect(), so that the timer which waits for the first answer is a fake one.
  // Sockets go on working in real time.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  expect(await connect()).toBe(3);
  // Heard at 25,000 and not since: the timer finds the same time as when it was set and drops the
  // link, which then dials a fourth time.
  vi.advanceTimersByTime(5000);
  await until(() => opened === 4);
});

test("a link that was closed stays closed, while another comes back", async () => {
  const { recorder } = await startCompanion();
  const open = async () => {
    const states: number[] = [];
    const on = { state: ({ code }: { code: number }) => states.push(code), frame: () => {}, lost: () => {} };
    const link = new RecorderLink({ host: "127.0.0.1", port: recorder.port }, on, 5);
    await until(() => states.length === 1);
    return { link, states };
  };
  const closed = await open();
  const other = await open();
  // Closed before the recorder goes, so it has no loss to recover from, unlike the other link.
  closed.link.close();
  await recorder.stop();
  await recorder.start();
  // The other link's return marks the moment by which a closed link that still retried could have
  // come back as well.
  await until(() => other.states.filter((code) => code === 0).length === 2);
  expect(closed.states).toEqual([0]);
  other.link.close();
});

test("a recorder that vanishes in the middle of a frame and comes back answers again", async () => {
  const { recorder, ask, codes, events } = await start();
  // Sends the first 12 bytes of a frame and nothing of the rest. If they outlived their
  // connection, the next answer would be read as their continuation.
  recorder.line = (frame) => [frame.slice(0, 12)];
  recorder.say("$IOSTATE,1;");
  recorder.line = (frame) => [frame];
  await recorder.stop();
  await until(() => codes().includes(600));
  await recorder.start();
  await until(() => codes().filter((code) => code === 0).length === 2);
  // 601 means that the link has given up; the recorder must be back before the tries run out.
  expect(codes()).not.toContain(601);
  events.length = 0;
  expect(await ask("$WEB3VERSION")).toMatch(/^\$WEB3VERSION,/);
});

test("what was meant for a lost connection never takes the next one, behind which may be another vehicle", async () => {
  const { recorder, files } = await startCompanion();
  const opened: number[] = [];
  const reports: string[] = [];
  const event = (id: number, { connection, msg = "" }: Result<"clientConnect">) => {
    // Only a report with code 0 carries a connection number, so the array holds one entry for each
    // time the link came up.
    if (connection) opened.push(connection);
    if (id === 2) reports.push(msg);
  };
  const session = new RecorderSession({ event, bytes: () => {} } as unknown as Page, files, 5);
  onTestFinished(() => session.close());
  session.connect(1, { host: "127.0.0.1", port: recorder.port });
  await until(() => opened.length === 1);
  recorder.cut();
  await until(() => opened.length === 2);

  // A busy page hears of it late.
  const [lost, connection] = opened;
  session.send({ code: MessageId.TextSet, text: "$BUS,1", connection: lost });
  // A stale number is treated like having no link: the download is interrupted before any server
  // opens, so port 0 is never used. The report comes within this call, which is why the next line
  // needn't wait.
  session.openRecording(2, { ...recording, tcpPort: 0, udpPort: 0, connection: lost });
  expect(reports).toEqual(["No video file could be saved"]);
  session.send({ code: MessageId.TextSet, text: "$BUS,2", connection });
  await until(() => recorder.received.length > 0);
  // "$BUS,1" was sent earlier, so it would stand first here had it gone out on the new connection.
  expect(recorder.received.map(({ text }) => text)).toEqual(["$BUS,2"]);
});

test("a recorder that stays away is given up after fifteen tries", async () => {
  const { recorder, codes, event, zanthe, events } = await start();
  await recorder.stop();
  await event(601);
  // Fifteen losses or failed tries are reported with 600, then 601 once.
  expect(codes().filter((code) => code !== 500)).toEqual([0, ...Array(15).fill(600), 601]);

  // Giving up isn't final: a new clientConnect from the page starts afresh.
  await recorder.start();
  events.length = 0;
  zanthe.clientConnect(recorderAddress, (event) => events.push(event));
  await event(0);
});

test("a recorder that soon drops every link is given up too", async () => {
  // However busy the machine is, no link lasts.
  const clock = vi.spyOn(performance, "now").mockReturnValue(0);
  onTestFinished(() => clock.mockRestore());
  // Every connection succeeds, gets the lone byte 7e and ends. The count of fifteen below shows
  // that merely getting through doesn't start the tries over.
  const server = createServer((socket) => socket.end("~")).listen(0, "127.0.0.1");
  onTestFinished(() => void server.close());
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  const states: number[] = [];
  const on = { state: ({ code }: { code: number }) => states.push(code), frame: () => {}, lost: () => {} };
  new RecorderLink({ host: "127.0.0.1", port }, on, 5);
  await until(() => states.includes(601));
  expect(states.filter((code) => code === 600)).toHaveLength(15);
});

test("a live stream ends with its page", async () => {
  const { zanthe, stop } = await start();
  const packets: Packet[] = [];
  const address = await new Promise<string>((resolve) => zanthe.getAddress(({ address }) => resolve(address)));
  expect(address).toBe("127.0.0.1");

  const port = await findFreePort();
  zanthe.serverCreate({ ip: address, port, channel: 1, streamType: 1 }, (packet) => packets.push(packet));
  // Waits for a packet of this one type, as others may come before it. Its msg is the data as hex
  // text.
  const picture = await until(() => packets.find(({ streamType }) => streamType === 98));
  expect(picture).toMatchObject({ code: 200, dataType: 0, channel: 1, msg: expect.stringMatching(/^00000001/) });

  await stop();
  // Closing takes a moment, so the port is tried until nothing listens there.
  await expect.poll(() => knock(port)).toBe("ECONNREFUSED");
});

test("a live stream comes back with its link, until the page closes it", async () => {
  const { zanthe, recorder, codes, ask, ...companion } = await start();
  const port = await findFreePort();
  let packets = 0;
  const open = () => zanthe.serverCreate({ ip: "", port, channel: 1, streamType: 1 }, () => packets++);
  // Starts counting at zero, so packets from before a break can't pass for a stream that has
  // returned.
  const flows = () => {
    packets = 0;
    return until(() => packets > 0);
  };
  // Compares for equality: a link that came up more often than expected would never satisfy the
  // wait.
  const links = (count: number) => until(() => codes().filter((code) => code === 0).length === count);
  const requests = () => recorder.received.filter(({ messageID }) => messageID === MessageId.LiveStreamRequest).length;

  open();
  await flows();
  recorder.cut();
  await links(2);
  await flows();

  recorder.cut();
  // Closed while the link is down. The session forgets the stream, so the third link has nothing
  // to bring back.
  zanthe.serverClose();
  await links(3);
  // A new link asks for its streams as soon as it is up, ahead of this query. Once the answer is
  // here, a request for the closed stream would have been counted; the two are the opening and the
  // first return.
  await ask("$WEB3VERSION");
  expect(requests()).toBe(2);

  open();
  await flows();
  await companion.stop();
  await companion.start();
  await flows();

  // The phone leaves the recorder's network and returns.
  zanthe.clientClose();
  // Waits for the old stream to end, or its last packets could be counted as the new one's.
  await until(() => recorder.streaming.length === 0);
  // The stream flows again without a second serverCreate: closing the link interrupts live streams
  // but leaves them wanted.
  zanthe.clientConnect(recorderAddress, () => {});
  await flows();
});

test("a second page hears that the first has the recorder's video, and can have it afterwards", async () => {
  const { recorder, files } = await startCompanion();
  function openPage() {
    const heard: unknown[] = [];
    // Events are kept whole, bytes only by the id of their operation. The link has id 0, so a 1, 2
    // or 3 in the list means that video came for that operation.
    const page: Page = { event: (_, event) => heard.push(event), bytes: ({ id }) => heard.push(id) };
    const session = new RecorderSession(page, files);
    onTestFinished(() => session.close());
    session.connect(0, { host: "127.0.0.1", port: recorder.port });
    const hears = (event: unknown) => until(() => heard.some((other) => isDeepStrictEqual(other, event)));
    return { session, heard, hears };
  }
  const [first, second] = [openPage(), openPage()];
  for (const { heard } of [first, second]) await until(() => heard.length > 0);
  const { connection } = first.heard[0] as Result<"clientConnect">;
  const port = await findFreePort();
  const taken = { code: PORT_TAKEN, msg: "Another page has this port" };
  first.session.openLive(1, { port, channel: 1 });
  // The first page must hold the port before the second asks for it, or it would be open which of
  // them is turned away.
  await first.hears(1);
  second.session.openLive(1, { port, channel: 1 });
  await second.hears(taken);
  second.session.closeLive();
  first.session.closeLive();
  // The port passes from a live stream to a playback within the same page, with no wait after the
  // close. Further down it goes to the other page in the same way.
  first.session.openRecording(2, { ...recording, connection, playbackSpeed: 1, tcpPort: port, udpPort: port });
  await first.hears(2);
  first.session.closeRecording();
  second.session.openLive(3, { port, channel: 1 });
  await second.hears(3);
});

test("nobody but the recorder gets into a stream's port", async () => {
  const socket = vi.fn();
  const port = await findFreePort();
  const server = await new Promise<StreamServer>((resolve) => {
    const server = awaitRecorder({ own: "127.0.0.1", recorder: "127.0.0.9" }, port, {
      ready: () => resolve(server),
      socket,
    });
  });
  expect(await knock(port)).toBe("closed");
  expect(socket).not.toHaveBeenCalled();
  server.close();
});

test("a recording is downloaded as a video file and offered to the user", async () => {
  const { zanthe, page, files } = await start();
  const reports: string[] = [];
  const tcpPort = await findFreePort();
  const request = { ...recording, tcpPort, udpPort: tcpPort };
  zanthe.dowloadVideoFile(request, ({ msg }) => reports.push(msg));
  await until(() => reports.includes("100"));
  // Text such as an error message becomes NaN here and fails the comparison, so this also proves
  // that nothing but numbers came.
  expect(reports.slice(0, -1).every((report) => Number(report) < 100)).toBe(true);
  // The name is made of the channel and the start time. The space is escaped in the address but
  // not in the path used for reading below.
  expect(page.downloads).toEqual(["/companion/files/MDVR/video/CH1%202024-05-09-12-30-15.mp4"]);
  const file = await files.read("_doc/MDVR/video/CH1 2024-05-09-12-30-15.mp4");
  expect(file?.length).toBeGreaterThan(1_000_000);
});

test("a download that the user ends is cancelled, one that loses its recorder keeps what has come", async () => {
  const { zanthe, folder, recorder, page } = await start();
  const reports: string[] = [];
  const download = async () => {
    reports.length = 0;
    const tcpPort = await findFreePort();
    const request = { ...recording, endTime: "24-05-09-16-24-30", tcpPort, udpPort: tcpPort };
    zanthe.dowloadVideoFile(request, ({ msg }) => reports.push(msg));
    await until(() => reports.length > 0);
  };
  await download();
  zanthe.dowloadVideoClose();
  await until(() => reports.includes("103"));
  // Cancelling removes what had been written, while the interruptions below leave their files.
  expect(readdirSync(join(folder, "MDVR", "video"))).toEqual([]);

  // The phone leaves the recorder's network, or the recorder goes.
  for (const end of [zanthe.clientClose, () => recorder.cut()]) {
    // The previous turn may have ended the link, and without one a download fails at once.
    await new Promise((resolve) => zanthe.clientConnect(recorderAddress, resolve));
    await download();
    end();
    await until(() => reports.includes("101"));
  }
  expect(readdirSync(join(folder, "MDVR", "video"))).toHaveLength(2);
  // Both interrupted downloads are of the same recording, so the second gets a number instead of
  // overwriting the first.
  expect(page.downloads.at(-1)).toMatch(/incomplete%20\(2\).mp4$/);

  zanthe.clientClose();
  await download();
  // Without a link the download ends before any video comes, with this one text instead of 101.
  expect(reports).toEqual(["No video file could be saved"]);
});

test("a list of recordings is whole, also when it took several frames", async () => {
  const { zanthe, events, event, recorder } = await start();
  const search = { startTime: "24-05-09-07-00-00", endTime: "24-05-09-08-30-00", alarmFlag: 0, resourceType: 0 };
  const text = { ...search, logicalChannel: 2, streamType: 2, storageType: 0 };
  zanthe.clientSend({ code: MessageId.ResourceListQuery, text });
  const { data } = await event(204);
  expect(data).toHaveLength(3);
  expect(data[0]).toEqual({
    logicalChannel: 2,
    startTime: "24-05-09-07-12-40",
    endTime: "24-05-09-07-30-00",
    streamType: 2,
    fileSize: expect.stringMatching(/^\d+\.\d\d[KM]B$/),
  });

  events.length = 0;
  // Cuts the body at byte 40, wherever an entry ends. The parts therefore can't be decoded one by
  // one but have to be joined first, and the list must equal the one that came in a single frame.
  recorder.line = (frame) => {
    const { messageID, messageBody } = parseMessage(frame);
    const parts = [messageBody.subarray(0, 40), messageBody.subarray(40)];
    return parts.map((part, index) => packFrame(messageID, part, 1000, { total: 2, index: index + 1 }));
  };
  zanthe.clientSend({ code: MessageId.ResourceListQuery, text });
  expect((await event(204)).data).toEqual(data);
});

/** Makes the recorder send its next frame in three parts: these, in this order. */
function inParts(order: number[], isFlagged = true, first = 1) {
  return (frame: Uint8Array) => {
    const { messageID, messageBody } = parseMessage(frame);
    // Text replies stay whole, as settle() waits for one while this is in force.
    if (messageID === MessageId.TextReply) return [frame];
    const parts = [messageBody.subarray(0, 20), messageBody.subarray(20, 40), messageBody.subarray(40)];
    return order.map((number) => {
      const index = Math.abs(number);
      // The numbering starts at first: part 1 of 3 is sent as index 1, or as 0 when first is 0.
      // Unflagged parts carry no numbering at all. Damage is an extra byte after the fifteenth,
      // which leaves the delimiters and the message id readable, so the session can still tell
      // what kind of frame was spoilt.
      const part = packFrame(
        messageID,
        parts[index - 1] as Uint8Array,
        1000,
        isFlagged ? { total: 3, index: index - 1 + first } : undefined,
      );
      // A negative number damages its part.
      return number < 0 ? Uint8Array.of(...part.subarray(0, 15), 1, ...part.subarray(15)) : part;
    });
  };
}

// A list with a damaged or absent part is dropped entirely. Repeated parts count once, and the
// second 3, coming after the list is complete, must not yield another: [3] stands for one list of
// three entries.
test.each([
  [[1, -2, 3], [], 1],
  [[2, 3], [], 1],
  [[1, 2, 2, 2, 3, 3], [3], 1],
  [[1, 2, 2, 2, 3, 3], [3], 0],
])("the fragments %j of a list of recordings give lists of %j, counted from %i", async (order, lengths, first) => {
  const { zanthe, events, recorder, settle } = await start();
  recorder.line = inParts(order, true, first);
  const search = { startTime: "24-05-09-07-00-00", endTime: "24-05-09-08-30-00", alarmFlag: 0, resourceType: 0 };
  const text = { ...search, logicalChannel: 2, streamType: 2, storageType: 0 };
  zanthe.clientSend({ code: MessageId.ResourceListQuery, text });
  // The absence of a list can't be waited for, so the test waits for a later answer instead.
  await settle();
  expect(events.filter(({ code }) => code === 204).map(({ data }) => data.length)).toEqual(lengths);
});

// 201 is success and 500 failure. Repeats are harmless when the pieces are numbered; a gap in the
// numbers or a damaged piece spoils the export. Cases without a fourth value are counted from 1.
test.each([
  [[1, 2, 3], false, 201],
  [[1, 1, 2, 2, 3, 3], true, 201],
  [[1, 1, 2, 2, 3, 3], true, 201, 0],
  [[1, -2, 3], false, 500],
  [[1, 3], true, 500],
])("the pieces %j of an export (flagged: %s) end once, with %i", async (order, isFlagged, end, first = 1) => {
  const { zanthe, codes, event, recorder, files, settle } = await start();
  recorder.line = inParts(order, isFlagged, first);
  zanthe.clientSend({ code: MessageId.ConfigExportRequest, text: "" });
  await event(end);
  // Gives a second end the time to arrive before the codes are counted.
  await settle();
  expect(codes().filter((code) => code === 201 || code === 500)).toEqual([end]);
  const file = await files.read("_doc/MDVR/file/UserCfg.ini");
  // A failed export leaves no file behind, so the read gives undefined; a good one must match the
  // recorder's text once decoded.
  expect(file && iconv.decode(file)).toBe(end === 201 ? recorder.vehicle.exportFile() : undefined);
});

test("a parameter file that nobody asked for, or that has no end, isn't taken", async () => {
  const { zanthe, recorder, codes, event, files, settle } = await start();
  const piece = (body: Uint8Array) => packFrame(MessageId.ConfigFileReply, body, 1000, { total: 1, index: 1 });
  // Puts a complete one-piece file in front of the answer. The page gets both as plain frames,
  // hence two 200s, but no 201, as no export was running to take it.
  recorder.line = (frame) => [piece(Buffer.from("[UserConfig]")), frame];
  await settle();
  expect(codes()).toEqual([0, 200, 200]);

  // 200 unnumbered frames of 32,000 bytes make 6.4 million bytes with nothing to mark the last.
  // The export has to end with 500 rather than collect on.
  recorder.line = () => Array(200).fill(packFrame(MessageId.ConfigFileReply, new Uint8Array(32_000)));
  zanthe.clientSend({ code: MessageId.ConfigExportRequest, text: "" });
  await event(500);
  expect(await files.read("_doc/MDVR/file/UserCfg.ini")).toBeUndefined();
});

test("an exported parameter file goes into the next vehicle", async () => {
  const { zanthe, event, events, folder, recorder } = await start();
  const file = join(folder, "MDVR", "file", "UserCfg.ini");
  zanthe.clientSend({ code: MessageId.ConfigImportRequest, text: "UserConfg.ini" });
  // No file has been exported or placed there yet, so there is nothing to send and the page hears
  // 401.
  await event(401);

  zanthe.clientSend({ code: MessageId.ConfigExportRequest, text: "" });
  await event(201);
  const pieces = events.filter(({ code }) => code === 203).map(({ data }) => data);
  expect(pieces.join("")).toBe(recorder.vehicle.exportFile());
  expect(readFileSync(file).length).toBeGreaterThan(0);

  // The export wrote UserCfg.ini, yet the import succeeds under another name: packParameterFile
  // isn't told the requested name and looks for the file itself.
  zanthe.clientSend({ code: MessageId.ConfigImportRequest, text: "UserConfg.ini" });
  expect((await event(205)).data).toBe("成功");

  events.length = 0;
  // UserCfg.ini is still there and would be accepted. The failure shows that UserConfg.ini is
  // preferred when both exist.
  writeFileSync(join(folder, "MDVR", "file", "UserConfg.ini"), "a=b");
  zanthe.clientSend({ code: MessageId.ConfigImportRequest, text: "UserConfg.ini" });
  expect((await event(205)).data).toBe("失败");

  events.length = 0;
  // Content that can't be a parameter file is answered like a missing one, with 401, and never
  // reaches the recorder.
  writeFileSync(join(folder, "MDVR", "file", "UserConfg.ini"), Buffer.from([0xff, 0xd8, 0, 0x10]));
  zanthe.clientSend({ code: MessageId.ConfigImportRequest, text: "UserConfg.ini" });
  await event(401);
});

test("bare sockets reach the recorder and wait for it", async () => {
  const { recorder } = await startCompanion();
  const tcp = createRawTcp(openCompanion(5));
  const events: object[] = [];
  tcp.connect({ charsetname: "GBK", channel: "", ip: "192.168.161.1", port: "8640" }, (event) => events.push(event));
  await until(() => events.length === 1);
  recorder.say("$A;");
  await until(() => events.length === 2);
  // 24 41 3b is "$A;" in hex. The two dots stand for a byte that the test leaves open, just before
  // the closing delimiter.
  expect(events).toEqual([{ status: "0" }, { receivedHexMsg: expect.stringMatching(/^7e0f04000303e824413b..7e$/) }]);

  const port = await findFreePort();
  const received: object[] = [];
  tcp.bind({ ip: "0.0.0.0", port, charset: "HEX" }, (event) => received.push(event));
  // bind() doesn't tell when it is listening, so connecting is tried until it succeeds; a refusal
  // counts as not yet.
  const stream = await until(async () => {
    const socket = connect(port, "127.0.0.1");
    return once(socket, "connect").then(
      () => socket,
      () => undefined,
    );
  });
  stream?.end(Uint8Array.of(0xab, 1));
  await until(() => received.length === 2);
  // Data comes with code 4 as hex, two digits a byte, so 1 becomes "01". Code 2 follows when the
  // sender ends.
  expect(received).toEqual([{ code: 4, data: "ab01" }, { code: 2 }]);
  await new Promise<void>((resolve) => tcp.unbind(resolve));
  await expect.poll(() => knock(port)).toBe("ECONNREFUSED");

  await recorder.stop();
  await until(() => events.length === 3);
  expect(events.at(-1)).toEqual({ status: "1" });
});
