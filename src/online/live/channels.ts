import { showDialog, showFailToast } from "vant";
import { computed, markRaw, nextTick, reactive, ref } from "vue";
import { DATA } from "../../protocol/platform/mediaJson.ts";
import { latest } from "../../ui/latest.ts";
import { postToApp } from "../host/bridge.ts";
import { closeToast, LONGEST_WAIT, showProgress, toast } from "../kit/toasts.ts";
import { closePlayer, emptyVideo, MODE, playFormat } from "../player/streamPlayer.ts";
import { t } from "../texts/catalogue.ts";
import { createAudio } from "./audio.ts";
import { type ChannelEntry, isDark, newEntry, PAGE_SIZE, videoOf } from "./entry.ts";
import { createVisit, type LiveVehicle } from "./visit.ts";

export type Channels = ReturnType<typeof createChannels>;

/** A vehicle's cameras in pages of four. Only those of the current page have players. */
export function createChannels(vehicle: LiveVehicle) {
  const visit = createVisit(vehicle);
  const numbers = [...(vehicle.channels ?? [])].sort((a, b) => a - b);
  const entries = reactive(numbers.map(newEntry)) as ChannelEntry[];
  const audio = createAudio(visit, entries);
  const { videoPlay, closePlay } = playFormat(MODE.video);
  const newest = latest();

  const pages = Array.from({ length: Math.ceil(entries.length / PAGE_SIZE) }, (_, index) =>
    entries.slice(index * PAGE_SIZE, (index + 1) * PAGE_SIZE),
  );
  /** Counted from 1. */
  const page = ref(1);
  const shown = computed(() => pages[page.value - 1] ?? []);
  const isPageDark = computed(() => shown.value.every(isDark));
  const selected = ref<ChannelEntry>();
  let isTurning = false;
  let isSwitching = false;
  let isOpening = false;
  let openTimer: ReturnType<typeof setTimeout> | undefined;
  let stopping: Promise<void> | undefined;

  async function open() {
    if (!vehicle.channels) return;
    isOpening = true;
    showProgress(t("car.loading"));
    if (!visit.isEmbedded) openTimer = setTimeout(() => showFailToast(t("car.timeout")), LONGEST_WAIT);
    await requestPreviews();
    endOpening();
  }

  async function askFor(wanted: ChannelEntry[]) {
    const wantedNumbers = wanted.map(({ channel }) => channel);
    const addresses = await visit.preview(wantedNumbers, DATA.video);
    // A camera that was closed meanwhile sends on if its stop came first. Another one would also end what was opened since.
    for (const { channel, closed, toggling, muted } of wanted)
      if (closed && !toggling && !muted && !visit.hasEnded) visit.stop([channel], DATA.all);
    return addresses;
  }

  function endOpening() {
    clearTimeout(openTimer);
    if (isOpening) closeToast();
    isOpening = false;
  }

  async function requestPreviews() {
    // A closed camera would send again, behind its dark tile.
    const wanted = entries.filter(({ closed }) => !closed);
    for (const entry of wanted) Object.assign(entry, { loading: true, error: false, playUrl: undefined });
    reportOpenChannels();
    const addresses = await newest(askFor(wanted));
    if (!addresses || visit.hasEnded) return;
    for (const [index, entry] of wanted.entries()) {
      entry.playUrl = addresses[index] || entry.playUrl;
      if (!entry.playUrl && !entry.closed) showState(entry, false);
    }
    selected.value = undefined;
    const open = entries.filter(({ playUrl }) => playUrl);
    if (open.length === 0) showDialog({ message: t("realVideo.openFail"), confirmButtonText: t("common.confirm") });
    else reportOpenChannels();
    await Promise.all(shown.value.map(startPlayer));
  }

  /** The shell stops these when it closes the application, which may be before the platform has answered. */
  function reportOpenChannels() {
    const open = entries.filter(({ playUrl, loading }) => playUrl || loading).map(({ player, ...entry }) => entry);
    postToApp(70009, { arr: JSON.stringify(open) });
  }

  async function startPlayer(entry: ChannelEntry) {
    // A tile that was in error gets its video element only now.
    await nextTick();
    const { channel, playUrl } = entry;
    if (!playUrl || entry.closed || visit.hasEnded || !shown.value.includes(entry)) return;
    stopPlayer(entry);
    const onState = (state: number) => showState(entry, state === 1);
    const onFlow = (isFlowing: boolean) => {
      entry.error = !isFlowing;
    };
    const player = videoPlay(`play${channel}`, playUrl, onState, {
      ...visit.playerOptions(channel),
      isLive: true,
      onFlow,
    });
    entry.player = player && markRaw(player);
  }

  function stopPlayer(entry: ChannelEntry) {
    closePlayer(entry.player);
    Object.assign(entry, { player: undefined, playOrPause: false });
  }

  function showState(entry: ChannelEntry, plays: boolean) {
    if (!plays) stopPlayer(entry);
    // A tile or a page that is out of sight while it loads stays paused.
    else
      videoOf(entry)
        ?.play()
        .catch(() => {});
    Object.assign(entry, { playOrPause: plays, error: !plays, loading: false });
  }

  async function turnTo(target: number) {
    if (isTurning || target === page.value || !pages[target - 1]) return;
    isTurning = true;
    for (const entry of shown.value) stopPlayer(entry);
    page.value = target;
    selected.value = undefined;
    audio.silence();
    if (!entries.every(({ closed }) => closed)) await requestPreviews();
    isTurning = false;
  }

  function close(entry: ChannelEntry) {
    emptyVideo(videoOf(entry));
    stopPlayer(entry);
    Object.assign(entry, { loading: false, error: false, closed: true });
    if (entry.muted) audio.silence();
    visit.stop([entry.channel], DATA.all);
  }

  async function reopen(entry: ChannelEntry) {
    stopPlayer(entry);
    Object.assign(entry, { loading: true, error: false });
    reportOpenChannels();
    const [playUrl] = await visit.preview([entry.channel], DATA.video);
    if (visit.hasEnded) return;
    if (!playUrl) {
      showState(entry, false);
      return toast(t("realVideo.openFail"));
    }
    Object.assign(entry, { playUrl, closed: false });
    reportOpenChannels();
    await startPlayer(entry);
  }

  /** Closes a channel, or opens one that is closed or has failed. */
  async function toggle(entry: ChannelEntry) {
    if (entry.toggling) return;
    entry.toggling = true;
    await (isDark(entry) ? reopen(entry) : close(entry));
    entry.toggling = false;
  }

  async function togglePage() {
    if (isSwitching) return;
    isSwitching = true;
    await Promise.all(shown.value.filter((entry) => isPageDark.value || !isDark(entry)).map(toggle));
    isSwitching = false;
  }

  /** What the toolbar acts on: the selected entry, else the page's first good one, which is selected then. */
  const target = computed(() => selected.value ?? shown.value.find(({ error }) => !error));

  async function stop() {
    visit.hasEnded = true;
    endOpening();
    closePlay(entries);
    // The page may stay in sight until the platform has answered.
    for (const entry of entries) entry.loading = true;
    const talking = audio.end();
    if (entries.length === 0) return;
    await Promise.all([
      visit.stop(numbers, DATA.all).tried,
      !visit.isEmbedded && visit.stop(numbers, DATA.talk).tried,
      talking !== undefined && visit.stopVoip(talking).tried,
    ]);
  }

  /** For good; a second call joins the first. */
  function stopAll() {
    stopping ??= stop();
    return stopping;
  }

  return {
    entries,
    pages,
    page,
    shown,
    isPageDark,
    selected,
    target,
    audio,
    open,
    turnTo,
    toggle,
    togglePage,
    stopAll,
  };
}
