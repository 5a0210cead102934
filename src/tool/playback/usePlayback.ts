import { showFailToast } from "vant";
import { computed, onUnmounted, ref, shallowRef } from "vue";
import { useTimers } from "../../ui/useTimers.ts";
import { useVideo } from "../../ui/video/useVideo.ts";
import { provideCallback } from "../host/answers.ts";
import { postAN } from "../host/postAN.ts";
import { hasData } from "../picture/useStreams.ts";
import { t } from "../texts.ts";
import { playbackRequest, type Recording, readTime } from "./recordings.ts";

const SEEK_GAP = 500;
/** How long a recording may take to come, with the host's pause between two. */
const OPENING = 15_000;
/** Nothing tells that a link was cut: a stream that is silent this long has stopped. */
const SILENCE = 5000;

interface Options {
  canvas(): HTMLCanvasElement | undefined;
  pauseBar(): void;
  /** True when no playback may open now. */
  refuses(): boolean;
  /** The stream never came, or stopped before the recording's end. */
  stalled(): void;
}

/** A recorder neither pauses nor seeks: the stream is closed, and opened again at the bar's time. */
export function usePlayback({ canvas, pauseBar, refuses, stalled }: Options) {
  /** A playback is open. */
  const playStatus = ref(false);
  /** Its stream flows. */
  const openProgress = ref(false);
  const playStartTime = shallowRef(new Date(Number.NaN));
  const playEndTime = shallowRef(new Date(Number.NaN));
  const audioOn = ref(true);
  const audioFormat = ref("");
  let currPlayObj: Recording | undefined;
  /** What the picture shows, until it is closed. */
  const shown = shallowRef<Recording>();
  let currProgressTime = "";
  const playCalcIndex = ref(0);
  const isOpening = computed(() => playStatus.value && playCalcIndex.value < 2);
  /** The gap of a seek, or the wait for the first or next packet. */
  const timer = useTimers();

  const video = useVideo(() => [canvas()]);

  function resetProgress() {
    video.freeze(0);
    timer.cancelAll();
    openProgress.value = false;
    playCalcIndex.value = 0;
    pauseBar();
  }

  function request(stretch: Recording) {
    resetProgress();
    if (refuses()) return;
    playStatus.value = true;
    shown.value = currPlayObj;
    video.cap(0);
    postAN.ANsendVideo(playbackRequest(stretch, audioOn.value), 4);
    timer.later(OPENING, giveUp);
  }

  function giveUp() {
    quickPause();
    stalled();
    showFailToast(t("realVideo.videoLoadFail"));
  }

  /** For the host, which may know that nothing will come. */
  const stopOpening = () => isOpening.value && giveUp();

  function openStream(row: Recording) {
    currPlayObj = { ...row };
    playStartTime.value = readTime(row.startTime);
    playEndTime.value = readTime(row.endTime);
    request(row);
  }

  function quickPause() {
    // Beside a paused picture a download may run, which this event would end.
    if (playStatus.value) postAN.ANsendVideo({}, 5);
    playStatus.value = false;
    resetProgress();
  }

  function quickForward(time: string) {
    if (!currPlayObj) return;
    // Until its first tick the bar has the time of the recording before; from the end it starts over.
    const isInside = time >= currPlayObj.startTime && time < currPlayObj.endTime;
    request(isInside ? { ...currPlayObj, startTime: time } : currPlayObj);
  }

  function togglePlay({ status, time }: { status: string; time: string }) {
    if (status === "play") quickForward(time);
    else quickPause();
  }

  function quickPlay(time: string) {
    quickPause();
    timer.later(SEEK_GAP, () => quickForward(time));
  }

  function close() {
    quickPause();
    audioFormat.value = "";
    shown.value = undefined;
    video.clear(0);
  }

  function toggleAudio() {
    audioOn.value = !audioOn.value;
    postAN.ANsendVideo({ isOpenListen: audioOn.value }, 11);
    if (!audioOn.value) audioFormat.value = "";
  }

  function getCurrentTime(time: string) {
    currProgressTime = time;
  }

  function takePacket(_code: number, hex: string, payloadType: number, cameAt = Date.now()) {
    if (!playStatus.value) return;
    video.feed(0, hex, Number(payloadType), cameAt);
    if (!hasData(hex) || ++playCalcIndex.value < 2) return;
    openProgress.value = true;
    timer.cancelAll();
    timer.later(SILENCE, haltBar);
  }

  /** The playback stays open: the next packet moves the bar on, and Play asks anew. */
  function haltBar() {
    if (currProgressTime === currPlayObj?.endTime) return;
    openProgress.value = false;
    stalled();
  }

  onUnmounted(provideCallback("callJSResult_historyVideoStream", takePacket));
  onUnmounted(
    provideCallback("callJSResult_audioFormat", (_code, format) => {
      audioFormat.value = format;
    }),
  );

  return {
    playStatus,
    shown,
    isOpening,
    openProgress,
    playStartTime,
    playEndTime,
    audioOn,
    audioFormat,
    openStream,
    stopOpening,
    togglePlay,
    quickPlay,
    getCurrentTime,
    toggleAudio,
    close,
  };
}
