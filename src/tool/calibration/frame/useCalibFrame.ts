import { showFailToast, showToast } from "vant";
import { computed, onBeforeUnmount, onMounted, ref, shallowRef } from "vue";
import { useRoute } from "vue-router";
import { PATIENCE } from "../../../protocol/recorder/ledger.ts";
import { isCovered } from "../../../ui/backKey.ts";
import { postAN } from "../../host/postAN.ts";
import { parseCommand } from "../../kit/command.ts";
import { openLoading } from "../../kit/loading.ts";
import { tellResult, useDevicePage } from "../../kit/useDevicePage.ts";
import { useLeave } from "../../kit/useLeave.ts";
import type CalibVideoPlay from "../../picture/CalibVideoPlay.vue";
import { useTurn } from "../../picture/turn.ts";
import { router } from "../../router.ts";
import { t } from "../../texts.ts";
import { providePopupInputs } from "../inputs/popupInputs.ts";
import { clampToCanvas, type Point, type Size } from "../kit/points.ts";
import { calibrationSpace } from "../kit/space.ts";
import type { Shape } from "./shapes.ts";
import { useCanvas } from "./useCanvas.ts";

/** Takes each further place of the finger or the mouse, in the canvas's layout pixels, until it is lifted. */
type Follow = (touch: Point) => void;

interface Options {
  /** Of a page that calibrates an AI function. Where its route names none that the page knows, nothing starts. */
  ai?: { word?: string };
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
  /** What the user sets in a panel for the figure's own Save. */
  panel?(): unknown;
  /** In place of the toast and the new load that follow the result of a setting; `tell` does both. */
  onStatus?(ok: boolean): void;
  /** What the canvas shows; it is drawn anew whenever something changes that this reads. */
  draw(): Shape[];
  /** A touch begins: gives what follows it, or nothing when it has hit no handle. */
  drag?(start: Point): Follow | undefined;
}

const resizeDebounce = 300;
const reloadDelay = 1000;
const panelCheck = 200;

export type CalibFrame = ReturnType<typeof useCalibFrame>;

/** The life of a page that lays a figure over a camera's picture. `CalibFrame.vue` shows it. */
export function useCalibFrame(options: Options) {
  const { ai, space = calibrationSpace, first, retry, replies } = options;
  const { jump } = useRoute().query;

  const { resizeScreen, clearScreen } = useTurn();
  resizeScreen();
  providePopupInputs();

  /** Whether the figure is the recorder's, at this size and for this camera. Without that no figure is sent. */
  const ready = ref(false);
  /** From `show` to `hide`. A hidden figure is neither dragged nor sent. */
  const isShown = ref(false);
  const { canvas, size, scaleObj, syncCanvasSize, isCanvasSizeChanged } = useCanvas(options.draw, space, () => {
    ready.value = false;
    drag.end();
  });
  /** The camera that is shown, counted from 0; -1 until it is known. */
  const currentChnnel = ref(-1);
  const pane = shallowRef<InstanceType<typeof CalibVideoPlay>>();

  /** Once the page is being left, nothing that is under way may still reach the recorder or the screen. */
  let isLeaving = false;
  const page = useDevicePage({
    rest(text) {
      const mark = Object.keys(replies).find((candidate) => text.includes(candidate));
      if (isLeaving || !mark) return;
      if (options.masksReplies) mask(true);
      replies[mark]?.(parseCommand(text).fields, text);
    },
    onStatus: (ok) => (isLeaving ? tellResult : (options.onStatus ?? tell))(ok),
    draft: () => [edits, options.panel?.()],
  });
  /** What ends the wait for each question. */
  const waits = new Map<string, () => void>();
  /** Without an answer there may be no figure, which the page then says. */
  function send(query: string) {
    page.sendAll([[query, 0]]);
    waits.get(query)?.();
    const stop = page.sinceAsked(PATIENCE, () => {
      if (isLeaving || holdsFigure() || !page.awaits(query)) return;
      showFailToast(t("wifi.searchError"));
    });
    waits.set(query, stop);
  }
  const later = (ms: number, run: () => void) => page.later(ms, () => isLeaving || run());
  const mask = (on: boolean) => openLoading(on ? "open" : "close");

  /** Figures that are still to come, each with what ends the wait for it. They would undo a drag. */
  const awaited = ref(new Set<() => void>());
  /** One has come, or a garbled reply in its place. */
  function endWait() {
    const [figure] = awaited.value;
    if (!figure) return;
    figure();
    awaited.value.delete(figure);
  }
  /** From a Save until the figure has been read back, which would undo a drag. */
  const isFixed = computed(() => page.isSaving.value || awaited.value.size > 0);

  /** `load` asks for the figure. */
  function readAnew(load: () => void) {
    const figure = page.later(PATIENCE, () => awaited.value.delete(figure));
    awaited.value.add(figure);
    syncCanvasSize();
    pane.value?.resumeVideo();
    load();
  }
  const refresh = () => readAnew(options.load);

  /** As `later`, though not under an open panel: to read anew would undo what the user sets there. */
  function laterUncovered(ms: number, run: () => void) {
    let stop = later(ms, function check() {
      if (isCovered()) stop = later(panelCheck, check);
      else run();
    });
    return () => stop();
  }

  /** Reads all anew after some time. Until then nobody can change the figure. */
  function refreshLater(ms: number) {
    const figure = () => {};
    awaited.value.add(figure);
    laterUncovered(ms, () => {
      awaited.value.delete(figure);
      refresh();
    });
  }

  function tell(ok: boolean, reloads = true) {
    tellResult(ok);
    if (ok && reloads) refreshLater(reloadDelay);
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
    const isAwaited = awaited.value.size > 0;
    endWait();
    if (syncCanvasSize()) {
      waiting = undefined;
      // One that comes after all patience doesn't undo a drag.
      if (isEdited && !isAwaited && holdsFigure()) return;
      isEdited = false;
      page.keepDraft();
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
    endWait();
    isShown.value = ready.value;
  }

  /** Whether the canvas shows the recorder's figure, so that it may be sent. */
  const holdsFigure = () => ready.value && isShown.value;

  /** Not while the canvas has a new size that the figure doesn't have yet. */
  const isDraggable = () => holdsFigure() && !isCanvasSizeChanged() && !isFixed.value && pane.value?.hasPicture;

  /** How often the user has changed the figure, and whether since it came. */
  let edits = 0;
  let isEdited = false;
  function edit() {
    edits++;
    isEdited = true;
  }
  let follow: Follow | undefined;
  const drag = {
    isOffered: options.drag !== undefined,
    start(touch: Point) {
      follow = isDraggable() ? options.drag?.(touch) : undefined;
    },
    /** A handle that was dragged out of the picture couldn't be taken again. */
    move(touch: Point) {
      if (!follow || !isDraggable()) return;
      edit();
      follow(clampToCanvas(touch, size.value, 0));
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
    // What was dragged is gone with its camera, and what was asked for that is answered for nobody.
    page.keepDraft();
    page.forget();
    shown.closeVideo();
    later(pause, shown.playAllVideo);
  }

  const end = useLeave(() => {
    if (isLeaving) return;
    isLeaving = true;
    clearScreen();
    pane.value?.closeVideo();
    const { delay, before, back = jump !== undefined } = options.leave;
    before?.();
    page.later(delay, back ? router.back : postAN.finishWeb);
  });
  const leave = async () => (await page.mayLeave()) && end();

  let stopDebounce: (() => void) | undefined;
  function handleWindowResize() {
    stopDebounce?.();
    stopDebounce = laterUncovered(resizeDebounce, () => {
      if (!isCanvasSizeChanged()) return;
      syncCanvasSize();
      (options.resized ?? options.load)();
    });
  }

  onMounted(() => {
    syncCanvasSize();
    if (ai && !ai.word) return void showToast(t("adas.noSupport"));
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
    size,
    scaleObj,
    currentChnnel,
    ready,
    isShown,
    isFixed,
    refresh,
    readAnew,
    refreshLater,
    show,
    hide,
    restore,
    showChannel,
    mask,
    tell,
    leave,
    /** For a change of the figure that is no drag. */
    edit,
    /** A timer that ends when the user leaves. */
    later,
    send,
    /** Sends the settings of one press; null says "Setup failed". */
    change: page.change,
    /** Before another figure takes the place of this one: asks where it was changed and not saved. */
    mayLeave: page.mayLeave,
    holdsFigure,
    /** As `change`, for settings that carry the figure: without it they aren't even made. */
    save: (settings: () => string[] | null) => page.save(holdsFigure() ? settings() : null),
  };
}
