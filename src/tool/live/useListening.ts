/*
 * Gives the sound to at most one window and tells the host which channel to play. Switching the
 * sound and following a pause share one waiting request, and a newer step cancels it before it
 * acts. `muted` runs against its name here: it is true for the window that is heard.
 */
import { onUnmounted, type Ref } from "vue";
import { provideCallback } from "../host/answers.ts";
import { postAN } from "../host/postAN.ts";
import type { DeviceTalk } from "../kit/useDevicePage.ts";
import type { LiveSlot } from "./channels.ts";

const SWITCH_DELAY = 1000;
const RESUME_DELAY = 300;

/** The sound of one window at a time. The host plays it. */
export function useListening(playList: Ref<LiveSlot[]>, later: DeviceTalk["later"]) {
  let isFirstListen = true;
  /** Of the one request to listen that may wait. */
  let cancel = () => {};

  const listenTo = ({ ch }: LiveSlot) => postAN.ANsendVideo({ ch, isOpenListen: true }, 8);

  function toggle(slot: LiveSlot) {
    cancel();
    const isOn = !slot.muted;
    // A tap on the window that is heard makes `isOn` false, so this clears the flag in all
    // windows.
    for (const other of playList.value) other.muted = isOn && other === slot;
    if (isOn && isFirstListen) listenTo(slot);
    else postAN.ANsendVideo({ isOpenListen: false }, 8);
    if (!isOn) return;
    // The old sound was stopped just above, and the new one is requested 1000 ms later.
    if (!isFirstListen) cancel = later(SWITCH_DELAY, () => listenTo(slot));
    isFirstListen = false;
  }

  /** The sound follows its window's pause. */
  function followPause(slot: LiveSlot) {
    if (!slot.muted) return;
    cancel();
    if (slot.playOrPause) postAN.ANsendVideo({ ch: slot.ch, isOpenListen: false }, 8);
    else cancel = later(RESUME_DELAY, () => listenTo(slot));
  }

  /** The streams were closed. */
  function reset() {
    // A request still waiting would otherwise ask for the sound of a closed stream.
    cancel();
    isFirstListen = true;
  }

  onUnmounted(
    provideCallback("callJSResult_audioFormat", (code, format, channel) => {
      console.log("audio format", code, format, channel);
      const slot = playList.value.find(({ ch }) => ch === Number(channel));
      if (slot) slot.audioFormat = format;
    }),
  );

  return { toggle, followPause, reset };
}
