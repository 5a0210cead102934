import { onUnmounted, ref, shallowRef } from "vue";
import { useVideo } from "../../ui/video/useVideo.ts";
import { provideCallback } from "../host/answers.ts";
import { postAN } from "../host/postAN.ts";
import { playbackRequest, type Recording, readTime } from "./recordings.ts";

const SEEK_GAP = 500;

interface Options {
  canvas(): HTMLCanvasElement | undefined;
  pauseBar(): void;
  /** True when no playback may open now. */
  refuses(): boolean;
}

/** A recorder neither pauses nor seeks: the stream is closed, and opened again at the bar's time. */
export function usePlayback({ canvas, pauseBar, refuses }: Options) {
  /** A playback is open. */
  const playStatus = ref(false);
  /** Its stream flows. */
  const openProgress = ref(false);
  const playStartTime = shallowRef(new Date(Number.NaN));
  const playEndTime = shallowRef(new Date(Number.NaN));
  const audioOn = ref(true);
  const audioFormat = ref("");
  let currPlayObj: Recording | undefined;
  let playCalcIndex = 0;
  let seekTimer: ReturnType<typeof setTimeout> | undefined;

  /** Without a canvas, the pictures that the decoder still owes are dropped. */
  let isCleared = false;
  const video = useVideo(() => (isCleared ? [] : [canvas()]));

  function resetProgress() {
    clearTimeout(seekTimer);
    openProgress.value = false;
    playCalcIndex = 0;
    pauseBar();
  }

  function request(stretch: Recording) {
    resetProgress();
    if (refuses()) return;
    playStatus.value = true;
    isCleared = false;
    video.cap(0);
    postAN.ANsendVideo(playbackRequest(stretch, audioOn.value), 4);
  }

  function openStream(row: Recording) {
    currPlayObj = { ...row };
    playStartTime.value = readTime(row.startTime);
    playEndTime.value = readTime(row.endTime);
    request(row);
  }

  function quickPause() {
    playStatus.value = false;
    postAN.ANsendVideo({}, 5);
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
    seekTimer = setTimeout(() => quickForward(time), SEEK_GAP);
  }

  function close() {
    quickPause();
    audioFormat.value = "";
    video.clear(0);
    isCleared = true;
    video.bind();
  }

  function toggleAudio() {
    audioOn.value = !audioOn.value;
    postAN.ANsendVideo({ isOpenListen: audioOn.value }, 11);
    if (!audioOn.value) audioFormat.value = "";
  }

  onUnmounted(() => clearTimeout(seekTimer));
  onUnmounted(
    provideCallback("callJSResult_historyVideoStream", (_code, hex, payloadType) => {
      if (!playStatus.value) return;
      if (hex.length > 3) playCalcIndex++;
      if (playCalcIndex > 1) openProgress.value = true;
      video.feed(0, hex, Number(payloadType));
    }),
  );
  onUnmounted(
    provideCallback("callJSResult_audioFormat", (_code, format) => {
      audioFormat.value = format;
    }),
  );

  return {
    playStatus,
    openProgress,
    playStartTime,
    playEndTime,
    audioOn,
    audioFormat,
    openStream,
    togglePlay,
    quickPlay,
    toggleAudio,
    close,
  };
}
