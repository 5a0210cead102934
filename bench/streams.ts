/*
 * Measures how many live pictures are lost and how much processor time the companion takes while
 * four streams pass through it. A server in this process plays the recorder, the companion is a
 * child process whose time can be read apart, and a page in the browser counts the packets. They
 * start in that order, as the companion needs the recorder's port and the page needs the
 * companion's address.
 */
import { fork } from "node:child_process";
import { once } from "node:events";
import { type AddressInfo, createServer } from "node:net";
import { fileURLToPath } from "node:url";
import { chromium } from "playwright-core";
import { FrameReader } from "../src/protocol/recorder/frame.ts";
import { decode9101, MessageId } from "../src/protocol/recorder/requests.ts";
import { H264 } from "../src/protocol/recorder/transfer.ts";
import { sendStream } from "../src/sample/recorder/stream.ts";
import { launchOptions } from "../test/launch.ts";
import { atMost } from "./limits.ts";

const CHANNELS = [1, 2, 3, 4];
const SECONDS = 20;
/** At 25 pictures a second, 4 Mbit/s. */
const pictures = Array.from({ length: 25 }, (_, index) => ({
  isKey: index === 0,
  data: new Uint8Array(20_000).fill(1),
}));

/** Four live streams from a recorder through the companion into a browser's page. */
export async function benchStreams(): Promise<string[]> {
  const recorder = createServer((link) => {
    // Each link has its own reader, as a frame can be spread over several chunks of one link.
    const reader = new FrameReader();
    link.on("data", (bytes) => {
      for (const { messageID, messageBody } of reader.feed(bytes)) {
        if (messageID !== MessageId.LiveStreamRequest) continue;
        const clip = { payloadType: H264, pictures };
        sendStream({ ...decode9101(messageBody), clip, sound: false, count: SECONDS * 25, speed: 1 });
      }
    });
    // Without a listener, an error on a link, such as a reset, would be thrown and end the bench.
    link.on("error", () => {});
  }).listen(0, "127.0.0.1");
  // Port 0 lets the system choose, so the port is known only from here on.
  await once(recorder, "listening");
  const { port } = recorder.address() as AddressInfo;

  const companion = fork(fileURLToPath(new URL("./start.js", import.meta.url)), {
    env: { ...process.env, PORT: "0", RECORDER: `127.0.0.1:${port}` },
    execArgv: ["--import", "data:text/javascript,process.on('message',()=>process.send(process.cpuUsage()))"],
    silent: true,
  });
  process.once("exit", () => companion.kill());
  // The first output of the companion must hold its address. `silent` is what makes that output
  // readable here.
  const [line] = await once(companion.stdout ?? companion, "data");
  const url = /http\S+/.exec(String(line))?.[0];
  // The script preloaded through `execArgv` answers each message with the companion's processor
  // time so far, in microseconds; the result is in seconds.
  const measure = async () => {
    companion.send("");
    const [{ user, system }] = await once(companion, "message");
    return (user + system) / 1e6;
  };

  const browser = await chromium.launch(launchOptions);
  const page = await browser.newPage();
  // The path is joined on directly, so the printed address has to end in a slash.
  await page.goto(`${url}bench/streams.html`);
  // 4 channels of 20 s at 25 pictures make 2000, the same number that the recorder's `count` of
  // 500 for each stream adds up to.
  const expected = CHANNELS.length * SECONDS * 25;
  const before = await measure();
  const count = await page.evaluate(([channels, expected, timeout]) => countPackets(channels, expected, timeout), [
    CHANNELS,
    expected,
    (SECONDS + 5) * 1000,
  ] as const);
  // 3 s of processor time over the 20 s of streaming are 15% of one core.
  const load = Math.round((((await measure()) - before) / SECONDS) * 100);

  await browser.close();
  companion.kill();
  recorder.close();
  return [
    `Live streams: ${CHANNELS.length} of 4 Mbit/s for ${SECONDS} s, of ${expected} pictures ` +
      `${atMost(expected - count, " lost", 0)}, ${atMost(load, "%", 15)} of one core in the companion`,
  ];
}
