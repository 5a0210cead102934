import { showDialog } from "vant";
import { computed, nextTick, onBeforeUnmount, ref, shallowRef } from "vue";
import { str2Bytes } from "../../protocol/platform/frame.ts";
import { useVideo } from "../../ui/video/useVideo.ts";
import { openLoading } from "../kit/loading.ts";
import type { DeviceTalk } from "../kit/useDevicePage.ts";
import { isPicture, useStreams } from "../picture/useStreams.ts";
import { t } from "../texts.ts";
import { type ChannelReply, type LiveSlot, mergeChannels, newSlot, PAGE_SIZE } from "./channels.ts";
import { passesWait } from "./startPoint.ts";

const WATCHDOG_TIME = 15_000;
/** A window that gets nothing for so long has failed, also after its first pictures. */
const FRAME_TIMEOUT = 10_000;
const FIRST_OPEN_DELAY = 500;
/** After a close the host must free its streams: the wait, then the delay. */
const CLOSE_WAIT = 500;
const REOPEN_DELAY = 300;
/** Longer than a reopen takes, so that two pages never stream at once. */
const PAGE_LOCK = 900;

interface Options {
  later: DeviceTalk["later"];
  /** The canvases of the windows, in their order. */
  findCanvases(): HTMLCanvasElement[];
  /** All streams were closed, and their sound with them. */
  closed(): void;
  /** `playList` has new windows. */
  rebuilt(): void;
}

/** The recorder's channels in pages of four, and the streams of the page that is shown. */
export function useLiveChannels({ later, findCanvases, closed, rebuilt }: Options) {
  const allChannels = ref<number[]>([]);
  const currentPage = ref(0);
  const totalPages = computed(() => Math.max(1, Math.ceil(allChannels.value.length / PAGE_SIZE)));
  const pageChannels = computed(() => {
    const first = currentPage.value * PAGE_SIZE;
    return allChannels.value.slice(first, first + PAGE_SIZE);
  });
  const playList = ref<LiveSlot[]>([]);
  let switching = false;
  let currentStreamType = 1;

  const canvases = shallowRef<HTMLCanvasElement[]>([]);
  const video = useVideo(canvases, () => canvases.value.length);
  const streams = useStreams();
  const frameTimers = new Map<number, () => void>();
  let stopWatchdog = () => {};

  function tellFailure() {
    openLoading("close");
    showDialog({ message: t("realVideo.openFail") });
  }

  /** Waits for the reply to a command that tells the channels; the empty text ends the wait. */
  function kickStreamWatchdog(command: string) {
    stopWatchdog();
    if (!command) return;
    stopWatchdog = later(WATCHDOG_TIME, () => {
      if (playList.value.length > 0) return;
      console.warn(`No reply to ${command}`);
      tellFailure();
    });
  }

  /** Whether the page has channels after this reply. */
  function takeChannels(reply: ChannelReply): boolean {
    const result = applyChannels(reply);
    kickStreamWatchdog("");
    if (allChannels.value.length === 0) tellFailure();
    else if (result !== "same") initPlayback(result === "reopen");
    return allChannels.value.length > 0;
  }

  function applyChannels(reply: ChannelReply): "same" | "init" | "reopen" {
    const known = allChannels.value;
    const merged = mergeChannels(known, reply);
    if (merged.length === known.length) return "same";
    const isReopen = known.length > 0;
    if (isReopen) closeStreams();
    allChannels.value = merged;
    rebuildPlayList(isReopen);
    return isReopen ? "reopen" : "init";
  }

  function setPage(page: number) {
    if (switching || page < 0 || page >= totalPages.value || page === currentPage.value) return;
    switching = true;
    later(PAGE_LOCK, () => {
      switching = false;
    });
    closeStreams();
    currentPage.value = page;
    rebuildPlayList(true);
    initPlayback(true);
  }

  /** A decoder that served another channel needs a start point. */
  function rebuildPlayList(needIFrame: boolean) {
    playList.value = pageChannels.value.map((ch) => newSlot(ch, needIFrame));
    rebuilt();
  }

  function closeStreams() {
    streams.close();
    clearFrameTimers();
    for (const slot of canvases.value.keys()) video.clear(slot);
    closed();
  }

  function initPlayback(afterClose: boolean) {
    nextTick().then(canvasInit);
    funcInit();
    if (afterClose) reopenStream();
    else openStream(FIRST_OPEN_DELAY);
  }

  /** Long before the first frame, as each window's decoder needs time to load. */
  function canvasInit() {
    canvases.value = findCanvases();
    video.bind();
  }

  function funcInit() {
    for (const [index, { ch }] of playList.value.entries()) {
      streams.receive(ch, (hex, type, cameAt, channel, frameKind) => {
        const slot = playList.value[index];
        // A late frame of another page.
        if (slot?.ch !== channel) return;
        if (isPicture(hex, type)) markFrameAlive(slot);
        playVideo(hex, slot, index, type, frameKind, cameAt);
      });
    }
  }

  function playVideo(hex: string, slot: LiveSlot, index: number, type: number, frameKind: number, cameAt: number) {
    if (slot.playOrPause) return;
    const bytes = str2Bytes(hex);
    if (!slot.waitingIFrame || passesWait(slot, bytes, type, frameKind, Date.now()))
      video.feed(index, bytes, type, cameAt);
  }

  function reopenStream() {
    streams.open(CLOSE_WAIT, () => openStream(REOPEN_DELAY));
  }

  function openStream(delay: number) {
    for (const slot of playList.value) slot.streamType = currentStreamType;
    openLoading("open");
    streams.open(delay, () => {
      streams.request(playList.value);
      openLoading("close");
      armFrameTimers();
    });
  }

  function armFrameTimers() {
    clearFrameTimers();
    for (const slot of playList.value) {
      slot.error = false;
      awaitFrame(slot);
    }
  }

  function awaitFrame(slot: LiveSlot) {
    frameTimers.get(slot.ch)?.();
    frameTimers.set(
      slot.ch,
      later(FRAME_TIMEOUT, () => fail(slot)),
    );
  }

  /** A paused picture doesn't pass for a live one, so it stays. */
  function fail(slot: LiveSlot) {
    slot.loading = false;
    if (slot.playOrPause) return;
    slot.error = true;
    video.clear(playList.value.indexOf(slot));
  }

  function markFrameAlive(slot: LiveSlot) {
    slot.loading = false;
    slot.error = false;
    awaitFrame(slot);
  }

  /** The stream stays open, and its frames are dropped. */
  function togglePause(slot: LiveSlot) {
    slot.playOrPause = !slot.playOrPause;
    if (slot.playOrPause) return video.freeze(playList.value.indexOf(slot));
    Object.assign(slot, { waitingIFrame: true, waitIFrameSince: 0, loading: true });
    awaitFrame(slot);
  }

  function clearFrameTimers() {
    for (const stop of frameTimers.values()) stop();
    frameTimers.clear();
  }

  /** 0 main, 1 sub. */
  function switchStreamType(type: number) {
    if (type === currentStreamType || switching) return;
    currentStreamType = type;
    for (const slot of playList.value) {
      Object.assign(slot, { muted: false, loading: true, waitingIFrame: true, waitIFrameSince: 0 });
    }
    closeStreams();
    reopenStream();
  }

  onBeforeUnmount(() => openLoading("close"));

  return {
    playList,
    currentPage,
    totalPages,
    video,
    kickStreamWatchdog,
    takeChannels,
    setPage,
    togglePause,
    switchStreamType,
  };
}
