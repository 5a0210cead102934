// @vitest-environment happy-dom

import { createPinia, setActivePinia } from "pinia";
import { expect, test, vi } from "vitest";
import { nextTick } from "vue";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { hexFrame } from "../../../test/hexFrame.ts";
import { mounted } from "../../../test/mounted.ts";
import { packFrame } from "../../protocol/recorder/frame.ts";
import { iconv } from "../../protocol/recorder/gbk.ts";
import { bytesToHex } from "../../protocol/recorder/hex.ts";
import { encode1205 } from "../../protocol/recorder/reply.ts";
import { sizeText } from "../../protocol/size.ts";
import { loadTexts, t } from "../texts.ts";
import ParameterExport from "./ParameterExport.vue";
import RecordingSearch from "./RecordingSearch.vue";
import { onReply, useTcpStore } from "./tcpStore.ts";

/**
 * Mounts a page on a fresh store with its link object made, so that commands reach the fake phone.
 * `press` does nothing when no button has exactly this text; a wrong text shows only in what is
 * expected afterwards.
 */
async function open(page: typeof RecordingSearch | typeof ParameterExport) {
  const phone = useFakePhone();
  await loadTexts("en");
  setActivePinia(createPinia());
  const tcp = useTcpStore();
  tcp.TCP_SOCkET(tcp.bridge);
  const { root } = mounted(page);
  const press = (text: string) =>
    [...root.querySelectorAll<HTMLElement>("van-button, button")]
      .find((button) => button.textContent === text)
      ?.click();
  return { phone, tcp, root, press };
}

const receive = (tcp: ReturnType<typeof useTcpStore>, id: number, body: Uint8Array) => tcp.takeData(hexFrame(id, body));

test("a search asks for all of today's recordings and lists them by channel", async () => {
  // Only Date is faked, so timers and promises run as usual. Month 0 is January, and the search
  // must end at this very moment, 260108090503.
  vi.useFakeTimers({ now: new Date(2026, 0, 8, 9, 5, 3), toFake: ["Date"] });
  const { phone, tcp, root, press } = await open(RecordingSearch);
  const start = root.querySelector("input") as HTMLInputElement;
  // With the start emptied, the search must still begin at midnight, 260108000000.
  start.value = "";
  start.dispatchEvent(new Event("input"));
  press(t("recordings.search"));
  const [sent] = phone.zanthe.callsOf("clientSend") as { code: number; text: string[] }[];
  // 37381 is 0x9205; the list comes back as 0x1205.
  expect(sent?.code).toBe(37381);
  expect(sent?.text.join("")).toContain(`03e800${"260108000000"}${"260108090503"}${"00".repeat(8)}000100`);

  const recording = {
    ...{ alarmFlag: 0, audioVideoResourceType: 0, streamType: 1, storageType: 1 },
    ...{ startTime: "26-01-08-07-00-00", endTime: "26-01-08-08-00-00" },
  };
  // Channels 3, 1, 2, 1 get the sizes 0, 1536, 3072 and 4608. Sorted by channel they show as
  // 1.50KB, 4.50KB, 3.00KB and "-", where the two of channel 1 keep their order because the sort
  // is stable.
  const found = [3, 1, 2, 1].map((logicalChannelNumber, index) => ({
    ...recording,
    logicalChannelNumber,
    fileSize: index * 1536,
  }));
  receive(tcp, 0x1205, encode1205(1, found));
  await nextTick();
  expect(root.textContent?.match(/\d {2}Channel \d/g)).toEqual([
    "1  Channel 1",
    "2  Channel 1",
    "3  Channel 2",
    "4  Channel 3",
  ]);
  expect(root.textContent).toMatch(/1\.50KB.*4\.50KB.*3\.00KB.*-/s);
  expect(root.textContent).toContain("2026-01-08 07:00:00");
  vi.useRealTimers();
});

// A gap or a missing first fragment gives no list. In the longest row the stray 1 and 2 are passed
// over, the repeated 1 doesn't count twice, and two whole lists follow. Each row runs with
// fragments counted from 0 and from 1.
test.each(
  [0, 1].flatMap((first) => [
    { first, order: [0, 1, 2], lengths: [3000] },
    { first, order: [0, 2], lengths: [] },
    { first, order: [1, 2], lengths: [] },
    { first, order: [1, 2, 0, 1, 1, 2, 0, 1, 2], lengths: [3000, 3000] },
  ]),
)("counted from $first, the fragments $order of a long list give lists of $lengths", async (row) => {
  const { tcp } = await open(ParameterExport);
  const recording = {
    ...{ logicalChannelNumber: 1, alarmFlag: 0, audioVideoResourceType: 0, streamType: 1, storageType: 1, fileSize: 1 },
    ...{ startTime: "26-01-08-07-00-00", endTime: "26-01-08-08-00-00" },
  };
  const body = encode1205(1, Array(3000).fill(recording));
  // subarray stops at the end of the body, so the last fragment takes whatever is left after
  // 60,000 bytes.
  const frames = [0, 1, 2].map((place) =>
    packFrame(0x1205, body.subarray(place * 30_000, (place + 1) * 30_000), 1000, {
      total: 3,
      index: row.first + place,
    }),
  );
  const heard: number[] = [];
  onReply(({ code, data }) => code === "1205" && heard.push(data.length));
  for (const place of row.order) tcp.takeData(bytesToHex(frames[place] as Uint8Array));
  expect(heard).toEqual(row.lengths);
});

// Zero shows as a dash, and units change at 1024: 1536 / 1024 is 1.50KB. The largest 32-bit size
// is rounded up to 4.00GB.
test.each([
  [0, "-"],
  [1023, "1023.00B"],
  [1536, "1.50KB"],
  [4_294_967_295, "4.00GB"],
])("%i bytes show as %s", (bytes, text) => {
  expect(sizeText(bytes)).toBe(text);
});

test("the exported text stays when the export has ended", async () => {
  const { phone, tcp, root, press } = await open(ParameterExport);
  press(t("recordings.export"));
  expect(phone.zanthe.callsOf("clientSend")).toEqual([{ code: 36616, text: "" }]);
  receive(tcp, 0x0f08, iconv.encode("[UserConfig]"));
  // Link event 201 reaches the page as a reply too, but without data; it must not replace the text
  // that is already shown.
  tcp.takeLinkEvent({ code: 201 });
  await nextTick();
  expect(root.querySelector("pre")?.textContent).toBe("[UserConfig]");
});
