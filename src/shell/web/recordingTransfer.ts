import { type Packet, phone } from "../../phone/phone.ts";
import { downloadTexts, type RecordingRequest } from "../../protocol/host.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import type { Call } from "./useWebHost.ts";

/** The first transfer of a page uses the port above, each later one the next. */
const BASE_PORT = 9000;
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
  const { bridge } = useTcpStore();
  let port = BASE_PORT;
  let isOpen = false;
  let pause: ReturnType<typeof setTimeout> | undefined;
  let watchdog: ReturnType<typeof setTimeout> | undefined;

  const transfer = {
    /** The page's word that a download is running. */
    isDownloading: false,

    playHistoryVideo(recording: RecordingRequest) {
      const isFirst = port === BASE_PORT;
      if (!isFirst) transfer.close();
      port++;
      isOpen = true;
      if (isFirst) return start(recording, port);
      phone.dialogs.showLoading({ mask: true });
      pause = setTimeout(() => {
        endPause();
        start(recording, port);
      }, PAUSE);
    },
    close() {
      transfer.forget();
      bridge.dowloadVideoClose();
    },
    /** Nothing more is started or waited for. */
    forget() {
      isOpen = false;
      clearTimeout(watchdog);
      endPause();
    },
  };

  function endPause() {
    if (pause === undefined) return;
    clearTimeout(pause);
    pause = undefined;
    phone.dialogs.hideLoading();
  }

  function start({ resourceType, alarmFlag: _, fileSize, ...recording }: RecordingRequest, own: number) {
    const isDownload = recording.status;
    bridge.getAddress(({ address: serverIP }) => {
      if (!isOpen || port !== own) return;
      const request = {
        ...recording,
        tcpPort: own,
        udpPort: own,
        avType: resourceType,
        playbackMode: 0 as const,
        playbackSpeed: isDownload ? 255 : 1,
        serverIP,
        ...(isDownload && { fileSize }),
      };
      bridge.dowloadVideoFile(request, (packet) => {
        if (port !== own) return; // the last words of an earlier transfer
        if (isDownload) reportDownload(packet);
        else if (packet.code === 200) {
          call("callJSResult_historyVideoStream", 200, packet.msg, packet.streamType ?? 0);
        }
        reportAudioFormat(call, packet);
      });
    });
  }

  function reportDownload({ code, msg = "" }: Packet) {
    clearTimeout(watchdog);
    if (code !== 200) return;
    const end = ends[msg];
    if (end) return call("callJSResult_downloadFile", end, downloadTexts[end]);
    if (/^\d+$/.test(msg)) call("callJSResult_downloadFile", 200, msg);
    if (!isOpen) return; // the silence of a cancelled download means nothing
    watchdog = setTimeout(() => {
      const state = transfer.isDownloading ? 403 : 402;
      call("callJSResult_downloadFile", state, downloadTexts[state]);
    }, PATIENCE);
  }

  return transfer;
}
