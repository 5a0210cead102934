import { openCompanion } from "../src/phone/browser/companionLink.ts";
import { createZanthe } from "../src/phone/browser/zanthe.ts";

declare global {
  /** Opens the channels and counts the packets that come, until there are so many or the time is up. */
  var countPackets: (channels: number[], expected: number, timeout: number) => Promise<number>;
}

const zanthe = createZanthe(openCompanion());

globalThis.countPackets = (channels, expected, timeout) =>
  new Promise((resolve) => {
    let count = 0;
    setTimeout(() => resolve(count), timeout);
    zanthe.clientConnect({ ip: "192.168.161.1", port: 8640 }, ({ code }) => {
      if (code !== 0) return;
      for (const channel of channels) {
        zanthe.serverCreate({ ip: "", port: 7000 + channel, channel, streamType: 0 }, () => {
          count++;
          if (count === expected) resolve(count);
        });
      }
    });
  });
