import type { Packet } from "../../phone/phone.ts";
import { PORT_TAKEN } from "../../protocol/companion.ts";
import { type Call, downloadTexts, type RecordingRequest } from "../../protocol/host.ts";
import { DOWNLOAD } from "../../protocol/recorder/transfer.ts";
import { openMask } from "../kit/masked.ts";
import { tell } from "../kit/outcome.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { t } from "../texts.ts";
import { tellVideoInUse } from "./videoInUse.ts";

const FIRST_PORT = 9001;
/** What a recorder needs between two transfers. */
const PAUSE = 4000;
/** How long a download may be silent. */
const PATIENCE = 30_000;

/** How the plug-in reports the end of a download. */
const ends: Record<string, keyof typeof downloadTexts> = { 100: 402, 101: 404, 102: 405, 103: 406 };

export function reportAudioFormat(call: Call, { code, audioFormat, channel = 0 }: Packet) {
  if (code === 200 && audioFormat) call("callJSResult_audioFormat", 200, audioFormat, channel);
}

/** The playback or the download of a recording; a page has one at a time. */
export function recordingTransfer(call: Call) {
  const { bridge, reach } = useTcpStore();
  /** The last one used: each transfer of a page takes the next. */
  let historyPlayPort = FIRST_PORT - 1;
  let isOpen = false;
  let pause: ReturnType<typeof setTimeout> | undefined;
  let closeMask = () => {};
  let rePlayResultTimer: ReturnType<typeof setTimeout> | undefined;

  const transfer = {
    /** The page's word that a download is running. */
    isDownloading: false,

    playHistoryVideo(recording: RecordingRequest) {
      const start = () => (recording.status ? downloadVideo(recording) : playHistoryVideoStream(recording));
      // Within the tap: what follows may wait, and later browsers let no sound begin.
      if (recording.audioEnabled) bridge.togglePlaybackAudio({ isOpenListen: true });
      historyPlayPort++;
      if (historyPlayPort > FIRST_PORT) transfer.close();
      isOpen = true;
      if (historyPlayPort === FIRST_PORT) return start();
      closeMask = openMask({ title: "", timedOut: "" });
      pause = setTimeout(() => {
        endPause();
        start();
      }, PAUSE);
    },
    close() {
      transfer.forget();
      bridge.dowloadVideoClose();
    },
    /** Nothing more is started or waited for. */
    forget() {
      isOpen = false;
      clearTimeout(rePlayResultTimer);
      endPause();
    },
  };

  function endPause() {
    clearTimeout(pause);
    closeMask();
  }

  const downloadVideo = (recording: RecordingRequest) => begin(recording, DOWNLOAD, reportDownload);

  const playHistoryVideoStream = (recording: RecordingRequest) =>
    begin(recording, 1, ({ code, msg, streamType = 0, cameAt }) => {
      if (code === 200) call("callJSResult_historyVideoStream", 200, msg, streamType, cameAt);
      if (code === PORT_TAKEN) call("clearPageLoading");
    });

  function begin(
    { resourceType, alarmFlag: _, ...recording }: RecordingRequest,
    playbackSpeed: number,
    take: (packet: Packet) => void,
  ) {
    const port = historyPlayPort;
    const isWanted = () => isOpen && port === historyPlayPort;
    const open = () =>
      bridge.getAddress(({ address: serverIP }) => {
        if (!isWanted()) return;
        const ports = { tcpPort: port, udpPort: port };
        bridge.dowloadVideoFile(
          { ...recording, ...ports, avType: resourceType, playbackMode: 0, playbackSpeed, serverIP },
          (packet) => {
            if (port !== historyPlayPort) return; // the last words of an earlier transfer
            tellVideoInUse(packet);
            take(packet);
            reportAudioFormat(call, packet);
          },
        );
      });
    // The recording stands in this recorder's list.
    reach(open, () => isWanted() && take({ code: 500, msg: "" }));
  }

  const reportState = (state: keyof typeof downloadTexts) =>
    call("callJSResult_downloadFile", state, downloadTexts[state]);

  function reportDownload({ code, msg = "" }: Packet) {
    clearTimeout(rePlayResultTimer);
    if (code === PORT_TAKEN) return; // the failed download follows
    if (code !== 200) return reportFailure();
    const end = ends[msg];
    if (end) return reportState(end);
    if (/^\d+$/.test(msg)) call("callJSResult_downloadFile", 200, msg);
    if (!isOpen) return; // the silence of a cancelled download means nothing
    rePlayResultTimer = setTimeout(() => reportState(transfer.isDownloading ? 403 : 402), PATIENCE);
  }

  /** Nothing was kept. After "failed" alone the page would go on waiting, so it hears of the end too. */
  function reportFailure() {
    reportState(403);
    reportState(404);
    tell(t("host.saveFailed"));
  }

  return transfer;
}
