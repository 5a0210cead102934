import { computed, onBeforeUnmount, ref } from "vue";
import { closeOnBack } from "../../ui/backKey.ts";
import { isNear } from "../../ui/nearTap.ts";
import * as LandscapeRotation from "../../ui/turn.ts";
import { useTimers } from "../../ui/useTimers.ts";
import type { Channels } from "./channels.ts";
import { type ChannelEntry, videoOf } from "./entry.ts";
import { usePlaybackCheck } from "./usePlaybackCheck.ts";

/** In ms. */
const DOUBLE_TAP = 500;
const TOGGLE_TIME = 2000;
const STILL_TIME = 80;
const AFTER_TURN = 120;

/** How the tiles are shown, and what a tap on one does. */
export function useDisplay({ entries, shown, selected, target, audio }: Channels) {
  const { later } = useTimers();
  const toggleTimers = useTimers();
  const checkAfter = usePlaybackCheck(shown);

  const mode = ref<"grid" | "single" | "landscape">("grid");
  /** The one entry that is visible, unless the grid is. */
  const displayed = computed(() => (mode.value === "grid" ? undefined : (target.value ?? entries[0])));
  /** The track doesn't glide while the mode changes. */
  const isStill = ref(false);
  /** The entry whose round toggle shows. */
  const withToggle = ref<ChannelEntry>();
  let lastTapAt = 0;
  let lastTap: MouseEvent | undefined;

  function show(next: typeof mode.value) {
    const isTurn = next === "landscape" || mode.value === "landscape";
    if (isTurn) (next === "landscape" ? LandscapeRotation.resizeScreen : LandscapeRotation.clearScreen)();
    mode.value = next;
    isStill.value = true;
    later(STILL_TIME, () => {
      isStill.value = false;
    });
    checkAfter(isTurn ? AFTER_TURN : 0);
  }
  closeOnBack(
    () => mode.value === "landscape",
    () => show("grid"),
  );
  onBeforeUnmount(() => mode.value === "landscape" && LandscapeRotation.clearScreen());

  function offerToggle(entry?: ChannelEntry) {
    toggleTimers.cancelAll();
    withToggle.value = undefined;
    if (!entry || entry.error) return;
    // Late enough not to catch the second tap of a double tap.
    toggleTimers.later(DOUBLE_TAP, () => {
      withToggle.value = entry;
      toggleTimers.later(TOGGLE_TIME, offerToggle);
    });
  }

  function select(entry: ChannelEntry) {
    selected.value = entry;
    audio.moveTo(entry);
    offerToggle(entry);
  }

  function tap(entry: ChannelEntry, event: MouseEvent) {
    const isSecond = Date.now() - lastTapAt < DOUBLE_TAP && isNear(lastTap, event);
    if (mode.value === "landscape" || !isSecond) [lastTapAt, lastTap] = [Date.now(), event];
    else show(mode.value === "grid" ? "single" : "grid");
    if (mode.value === "single") for (const other of entries) if (other !== entry) videoOf(other)?.pause();
    select(entry);
    // The next double tap would press it.
    if (isSecond) offerToggle();
  }

  return { mode, displayed, isStill, withToggle, show, tap, select, hideToggle: () => offerToggle(), checkAfter };
}
