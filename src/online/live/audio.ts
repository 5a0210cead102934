import { computed, ref } from "vue";
import { DATA } from "../../protocol/platform/mediaJson.ts";
import { toast } from "../kit/toasts.ts";
import { closePlayer, emptyVideo, MODE, type PlayerHandle, playFormat } from "../player/streamPlayer.ts";
import { t } from "../texts/catalogue.ts";
import type { ChannelEntry } from "./entry.ts";
import { createIntercom } from "./intercom.ts";
import type { Visit } from "./visit.ts";

/** No application imports this. */
export type Audio = ReturnType<typeof createAudio>;

/** Listening and talking. At most one entry has its sound on. */
export function createAudio(visit: Visit, entries: ChannelEntry[]) {
  const intercom = createIntercom(visit, () => silence());
  const isStarting = ref(false);
  let isBusy = false;
  let monitor: { channel: number; player?: PlayerHandle } | undefined;

  const sounding = computed(() => entries.find(({ muted }) => muted));

  async function openMonitor(entry: ChannelEntry) {
    const { channel } = entry;
    const own: typeof monitor = { channel };
    monitor = own;
    entry.muted = true;
    const [playUrl] = await visit.preview([channel], DATA.audio);
    if (!playUrl) return;
    if (monitor === own) own.player = playFormat(MODE.listen).videoPlay("audio-tree", playUrl);
    else if (monitor?.channel !== channel) visit.stopListening(channel);
  }

  function closeMonitor() {
    if (!monitor) return;
    closePlayer(monitor.player);
    visit.stopListening(monitor.channel);
    monitor = undefined;
  }

  /** Turns off whatever sounds; the promise waits for the end of a call. */
  async function silence() {
    closeMonitor();
    for (const entry of entries) Object.assign(entry, { muted: false, speakerOn: false });
    const channel = intercom.channel();
    if (channel !== undefined) await intercom.stop(channel);
  }

  async function talk(entry: ChannelEntry) {
    isStarting.value = true;
    const silenced = silence();
    entry.muted = true;
    await silenced;
    // The channel or its page may have been closed meanwhile.
    const isOn = entry.muted && !visit.hasEnded && (await intercom.start(entry.channel));
    Object.assign(entry, { muted: isOn, speakerOn: isOn });
    isStarting.value = false;
  }

  async function listen(entry: ChannelEntry) {
    // The sound comes later, when web views let only an element begin that was told to in the tap, and was empty then.
    const speaker = document.getElementById("audio-tree") as HTMLAudioElement | null;
    emptyVideo(speaker);
    speaker?.play().catch(() => {});
    await Promise.all([silence(), openMonitor(entry)]);
  }

  async function whileBusy(work: () => Promise<void>) {
    if (isBusy) return;
    isBusy = true;
    await work();
    isBusy = false;
  }

  /** A sound that is on can be turned off, also when its picture has failed meanwhile. */
  function mayToggle({ error }: ChannelEntry, isOn: boolean) {
    if (isStarting.value) return false;
    if (error && !isOn) toast(t("realVideo.noVideoData"));
    return !error || isOn;
  }

  return {
    isStarting,
    /** The one entry that is listened or spoken to. */
    sounding,
    silence,

    async toggleMonitor(entry: ChannelEntry) {
      if (mayToggle(entry, entry.muted)) await (entry.muted ? silence() : listen(entry));
    },

    async toggleIntercom(entry: ChannelEntry) {
      if (mayToggle(entry, entry.speakerOn)) await whileBusy(() => (entry.speakerOn ? silence() : talk(entry)));
    },

    /** The sound follows the tile that is tapped. */
    async moveTo(entry: ChannelEntry) {
      const former = sounding.value;
      if (!former || former === entry || entry.error || isBusy) return;
      await (former.speakerOn ? whileBusy(() => talk(entry)) : listen(entry));
    },

    /** For leaving: ends all on this side, and gives the channel whose call the platform has still to be told of. */
    end(): number | undefined {
      closeMonitor();
      const channel = intercom.channel();
      intercom.hangUp();
      return channel;
    },
  };
}
