import { showToast } from "vant";
import { onBeforeUnmount, onMounted, ref, shallowRef } from "vue";
import { useRoute } from "vue-router";
import { postAN } from "../../host/postAN.ts";
import { parseCommand } from "../../kit/command.ts";
import { openLoading } from "../../kit/loading.ts";
import { type Settings, tellResult, useDevicePage } from "../../kit/useDevicePage.ts";
import { useTurn } from "../../picture/turn.ts";
import { router } from "../../router.ts";
import { getQueryString } from "../../startQuery.ts";
import { t } from "../../texts.ts";
import { providePopupInputs } from "../inputs/popupInputs.ts";
import { CALIBRATION_HEIGHT, CALIBRATION_WIDTH, type Point } from "../kit/geometry.ts";
import { isRunning, readSlot } from "./replies.ts";
import type { Shape } from "./shapes.ts";
import { type Size, useCanvas } from "./useCanvas.ts";

/** Takes each further place of the finger or the mouse, in the canvas's layout pixels, until it is lifted. */
type Follow = (touch: Point) => void;

interface Options {
  /** The place in "$AIINFO" for each word that a route may name the page by. With one entry the word isn't read. */
  slots?: Record<string, number>;
  /** The recorder's picture space, where it isn't 1280 by 720. */
  space?: Size;
  first: { delay: number; run(): void };
  /** Asks for the figure anew: on Refresh, after a change of size, and a second after a "Success". */
  load(): void;
  /** In place of `load` after a change of size. */
  resized?(): void;
  /** When a figure comes before the canvas has a size: once it has one, `run` runs, else the figure is placed then. */
  retry?: { every: number; tries: number; run?(): void };
  /** `back`: to the page before, not out of the tool. Unless it is said, that is so when another page opened this one. */
  leave: { delay: number; before?(): void; back?: boolean };
  /** The first of these marks that a reply holds decides. A reply with JSON is to be read from `text`. */
  replies: Record<string, (fields: string[], text: string) => void>;
  /** Each reply that the page takes opens the mask first. */
  masksReplies?: boolean;
  /** In place of the toast and the new load that follow the result of a setting; `tell` does both. */
  onStatus?(ok: boolean): void;
  /** What the canvas shows; it is drawn anew whenever something changes that this reads. */
  draw(): Shape[];
  /** A touch begins: gives what follows it, or nothing when it has hit no handle. */
  drag?(start: Point): Follow | undefined;
}

const resizeDebounce = 300;
const reloadDelay = 1000;
/** Queries of the canvases that the shell sends too, once a lost link is back. */
const sharedQueries = ["$WEB3VERSION", "$SYSTEMINFO"];

export type CalibFrame = ReturnType<typeof useCalibFrame>;

/** The life of a page that lays a figure over a camera's picture. `CalibFrame.vue` shows it. */
export function useCalibFrame(options: Options) {
  const {
    slots = {},
    space = { width: CALIBRATION_WIDTH, height: CALIBRATION_HEIGHT },
    first,
    retry,
    replies,
  } = options;
  const { jump, calibStr } = useRoute().query;
  const words = Object.keys(slots);
  const named = jump === undefined ? getQueryString("param")?.split("@")[1] : String(calibStr);
  /** The key of `slots` that the page was opened for. */
  const word = words.length === 1 ? words[0] : words.find((known) => known === named);

  const { resizeScreen, clearScreen } = useTurn();
  resizeScreen();
  providePopupInputs();

  /** Whether the figure is the recorder's, at this size and for this camera. Without that no figure is sent. */
  const ready = ref(false);
  /** From `show` to `hide`. A hidden figure is neither dragged nor sent. */
  const isShown = ref(false);
  const { canvas, size, scaleObj, syncCanvasSize, isCanvasSizeChanged } = useCanvas(options.draw, space, () => {
    ready.value = false;
  });
  /** The camera that is shown, counted from 0; -1 until it is known. */
  const currentChnnel = ref(-1);
  const pane = shallowRef<{ closeVideo(): void; playAllVideo(): void; resumeVideo(): void }>();

  /** From the tap on the return button on, nothing that is under way may still reach the recorder or the screen. */
  let isLeaving = false;
  const page = useDevicePage({
    rest(text) {
      const mark = Object.keys(replies).find((candidate) => text.includes(candidate));
      if (isLeaving || !mark || isForShell(mark)) return;
      if (options.masksReplies) mask(true);
      replies[mark]?.(parseCommand(text).fields, text);
    },
    onStatus: (ok) => void (isLeaving || (options.onStatus ?? tell)(ok)),
  });
  const asked = new Set<string>();
  function send(query: string) {
    asked.add(query);
    page.send(query);
  }
  /** Whether only the shell has asked. To read the figure anew because of its reply would undo a drag. */
  const isForShell = (mark: string) => sharedQueries.some((query) => query.endsWith(mark) && !asked.delete(query));
  const later = (ms: number, run: () => void) => page.later(ms, () => isLeaving || run());
  const mask = (on: boolean) => openLoading(on ? "open" : "close");

  function refresh() {
    syncCanvasSize();
    pane.value?.resumeVideo();
    options.load();
  }

  function tell(ok: boolean, reloads = true) {
    tellResult(ok);
    if (ok && reloads) later(reloadDelay, refresh);
  }

  /** Places the figure that came last while the canvas had no size. */
  let waiting: (() => void) | undefined;
  function scheduleDrawRetry(tries: number) {
    later(retry?.every ?? 0, () => {
      if (!syncCanvasSize() && tries > 1) return scheduleDrawRetry(tries - 1);
      const place = waiting;
      waiting = undefined;
      if (!place || !syncCanvasSize()) return;
      if (retry?.run) retry.run();
      else show(place);
    });
  }

  /** Takes a figure of the recorder: `place` lays it on the canvas, whose size and scale are right by then. */
  function show(place = () => {}) {
    if (syncCanvasSize()) {
      waiting = undefined;
      place();
      ready.value = true;
      isShown.value = true;
    } else if (retry) {
      if (!waiting) scheduleDrawRetry(retry.tries);
      waiting = place;
    }
  }

  /** While the figure is read anew. */
  function hide() {
    isShown.value = false;
  }

  /** After a garbled reply: the last figure comes back, if it is still the one for this size and camera. */
  function restore() {
    isShown.value = ready.value;
  }

  let follow: Follow | undefined;
  const drag = {
    isOffered: options.drag !== undefined,
    start(touch: Point) {
      follow = isShown.value ? options.drag?.(touch) : undefined;
    },
    move(touch: Point) {
      if (isShown.value) follow?.(touch);
    },
    end() {
      follow = undefined;
    },
  };

  /** Shows this camera. The picture of another one ends at once, and the new one is started after `pause` ms. */
  function showChannel(next: number, pause = 0) {
    if (next === currentChnnel.value) return;
    const shown = pane.value;
    currentChnnel.value = next;
    if (!shown) return;
    ready.value = false;
    shown.closeVideo();
    later(pause, shown.playAllVideo);
  }

  /** Takes an "$AIINFO" reply: shows the slot's camera, and gives whether its function is on. If not, it says so. */
  function takeSlot(fields: string[]): boolean {
    const slot = readSlot(fields, slots[word ?? ""] ?? -1);
    if (slot) showChannel(slot.channel);
    if (!slot?.enabled) showToast(t("adas.noSupport"));
    return Boolean(slot?.enabled);
  }

  /** Takes a "$SYSTEMINFO" reply: goes on with "$AIINFO" when this AI function runs, else says that it doesn't. */
  function takeRunning(fields: string[], name: string): boolean {
    const runs = isRunning(fields, name);
    if (runs) page.send("$AIINFO");
    else if (runs === false) showToast(t("dsm.noSupport"));
    else mask(false);
    return Boolean(runs);
  }

  function leave() {
    if (isLeaving) return;
    isLeaving = true;
    clearScreen();
    pane.value?.closeVideo();
    const { delay, before, back = jump !== undefined } = options.leave;
    before?.();
    page.later(delay, back ? router.back : postAN.finishWeb);
  }

  let stopDebounce: (() => void) | undefined;
  function handleWindowResize() {
    stopDebounce?.();
    stopDebounce = later(resizeDebounce, () => {
      if (!isCanvasSizeChanged()) return;
      syncCanvasSize();
      (options.resized ?? options.load)();
    });
  }

  onMounted(() => {
    syncCanvasSize();
    if (words.length > 0 && !word) return void showToast(t("adas.noSupport"));
    addEventListener("resize", handleWindowResize);
    if (first.delay === 0) return first.run();
    later(first.delay, () => {
      syncCanvasSize();
      first.run();
    });
  });
  onBeforeUnmount(() => {
    removeEventListener("resize", handleWindowResize);
    mask(false);
  });

  return {
    canvas,
    pane,
    drag,
    word,
    size,
    scaleObj,
    currentChnnel,
    ready,
    isShown,
    refresh,
    show,
    hide,
    restore,
    showChannel,
    takeSlot,
    takeRunning,
    mask,
    tell,
    leave,
    /** A timer that ends when the user leaves. */
    later,
    send,
    /** Sends the settings of one press; null says "Setup failed". */
    change: page.change,
    /** As `change`, for settings that carry the figure: unless it is `ready` and shown they aren't even made. */
    save: (settings: () => Settings | null) => page.change(ready.value && isShown.value ? settings() : null),
  };
}
