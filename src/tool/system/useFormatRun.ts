import { closeToast, showDialog, showLoadingToast } from "vant";
import { computed, onUnmounted, ref } from "vue";
import type { DeviceTalk } from "../kit/useDevicePage.ts";
import { t } from "../texts.ts";
import { formatKind, getNewName } from "./disks.ts";

const [INVALID, FORMATTING, DONE] = [0, 1, 2];
const TICK = 2000;
const MOST_TICKS = 30;

/** Formats one disk and asks how far that is, until the recorder names an end or a minute is over. */
export function useFormatRun(page: DeviceTalk, onFinished: () => void) {
  const run = ref<{ name: string; state: number }>();
  /** The disk whose button is busy. */
  const busyName = ref<string>();
  let stopBusy = () => {};
  let hasSpinner = false;
  let ticks = 0;

  const stateText = (name: string, state: number) => `${getNewName(name)} ${t(`diskStatus.alertMsg[${state}]`)}`;

  function openSpinner(name: string, state: number) {
    hasSpinner = true;
    showLoadingToast({ message: stateText(name, state), duration: 0, forbidClick: true });
  }

  function closeSpinner() {
    if (hasSpinner) closeToast();
    hasSpinner = false;
  }
  onUnmounted(closeSpinner);

  function FormatClick(name: string) {
    busyName.value = name;
    stopBusy();
    stopBusy = page.later(3000, () => {
      busyName.value = undefined;
    });
    page.send(`$FORMAT,${formatKind(name)}`);
    openSpinner(name, FORMATTING);
    run.value = { name, state: FORMATTING };

    ticks = 0;
    const stop = page.every(TICK, () => {
      const state = run.value?.state ?? FORMATTING;
      ticks++;
      if (state !== FORMATTING || ticks === MOST_TICKS) {
        stop();
        closeSpinner();
        run.value = undefined;
      }
      if (state === FORMATTING) page.send("$FORMATSTATUS");
      if (run.value) return;
      showDialog({
        title: t("diskStatus.alert[0]"),
        message: state === FORMATTING ? t("diskStatus.noEnd", { disk: getNewName(name) }) : stateText(name, state),
        confirmButtonText: t("diskStatus.tipsConfirm"),
      });
      onFinished();
    });
  }

  /** Takes a "$FORMATSTATUS" reply; a state that is no end keeps the run going. */
  function takeStatus(fields: string[]) {
    if (!run.value) return;
    const code = fields[formatKind(run.value.name) - 1];
    // Until the second tick an end may be the answer to a question of the run before.
    const ends = ticks < 2 ? [] : [INVALID, DONE];
    run.value.state = ends.find((end) => String(end) === code) ?? FORMATTING;
    openSpinner(run.value.name, run.value.state);
    page.send("$DISKSTATUS");
  }

  return { isRunning: computed(() => run.value !== undefined), busyName, FormatClick, takeStatus, closeSpinner };
}
