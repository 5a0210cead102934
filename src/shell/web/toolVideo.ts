import { watch } from "vue";
import type { Packet } from "../../phone/phone.ts";
import type { Call, VideoEvent, VideoEvents } from "../../protocol/host.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { useRecordingSearch } from "../link/useRecordingSearch.ts";
import { liveStreams } from "./liveStreams.ts";
import { recordingTransfer, reportAudioFormat } from "./recordingTransfer.ts";

/** Live view, recordings and sound of a recorder over its Wi-Fi, as the device tool asks for them. */
export function toolVideo(call: Call) {
  const tcp = useTcpStore();
  const { bridge } = tcp;
  const live = liveStreams(call);
  const transfer = recordingTransfer(call);

  const silence: VideoEvents[8] = { isOpenListen: false };
  let sound = silence;
  const listen = (to: VideoEvents[8]) =>
    bridge.toggleAudioService(to, (packet: Packet) => reportAudioFormat(call, packet));

  function realVideoListen({ isOpenListen, ch }: VideoEvents[8]) {
    sound = isOpenListen && ch !== undefined ? { ch, isOpenListen } : silence;
    listen(sound);
  }
  // The streams come back with the link, and may be another vehicle's.
  watch(
    () => tcp.loginRom,
    () => {
      listen(silence);
      tcp.reach(() => listen(sound));
    },
  );

  const events: { [Id in keyof VideoEvents]: (data: VideoEvents[Id]) => void } = {
    1: useRecordingSearch(),
    2: ({ playArr }) => playArr.forEach(live.playVideo),
    3: () => {
      sound = silence;
      live.close();
    },
    4: transfer.playHistoryVideo,
    5: transfer.close,
    7: transfer.close,
    8: realVideoListen,
    9: ({ downloading }) => {
      transfer.isDownloading = Boolean(downloading);
    },
    11: ({ isOpenListen }) => bridge.togglePlaybackAudio({ isOpenListen }),
  };

  return {
    transfer,
    getVideo({ eventId, data }: VideoEvent) {
      (events[eventId] as ((data: object) => void) | undefined)?.(data);
    },
    /** The page that was opened with this route is left. */
    end(route: string) {
      transfer.forget();
      if (route === "wifiVideoPlay") bridge.dowloadVideoClose();
      else live.close();
    },
  };
}
