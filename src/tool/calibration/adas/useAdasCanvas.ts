import { showToast } from "vant";
import { computed, ref, shallowRef } from "vue";
import { useRoute } from "vue-router";
import { getQueryString } from "../../startQuery.ts";
import { t } from "../../texts.ts";
import { useAiFunction } from "../frame/aiFunction.ts";
import { readJson } from "../frame/replies.ts";
import type { Shape } from "../frame/shapes.ts";
import { useCalibFrame } from "../frame/useCalibFrame.ts";
import { useSpeed } from "../frame/useSpeed.ts";
import { getClickDrawLine, type Point } from "../kit/points.ts";
import { toCalibration, toCanvas } from "../kit/space.ts";
import { laneShapes, pointShapes } from "./adasShapes.ts";
import {
  bandObjection,
  calculateIntersection,
  type Lanes,
  maxRange,
  moveDrawVertexRound,
  placeLanes,
  readLanes,
} from "./lanes.ts";
import {
  jsonSetting,
  listOf,
  type Measures,
  measuresOfQuery,
  measuresOfRecord,
  objectionTo,
  parameterQuery,
  pointOfRecord,
  readRecord,
  recordSetting,
  withMeasures,
} from "./measures.ts";

const drawDelay = 200;

/**
 * The ADAS canvas and its talk with the recorder. It starts with protocol 6, lane lines whose vanishing point is saved,
 * and goes over to protocol 5, a single point, as soon as the recorder has named any version.
 */
export function useAdasCanvas() {
  const route = useRoute();
  const optionObj = ref(measuresOfQuery(route.query.adasInfo));
  const showRight = ref(false);
  /** The measures before the options panel was opened. */
  let measuresBefore = optionObj.value;
  /** The panels' buttons wait for the recorder's calibration. */
  const loading = ref(true);
  let version: 5 | 6 = 6;
  /** The protocol whose figure is on the canvas. */
  const drawn = ref<5 | 6>();
  /** True from the reply on, a moment before its figure is drawn. */
  let hasFigure = false;

  /** Protocol 6: the lanes in canvas pixels, the recorder's parameters and the point among them. */
  const newCalibPoint = shallowRef<Lanes>();
  let cameraParam: Record<string, unknown> = {};
  const historyPoint = shallowRef<Point>({ x: 0, y: 0 });

  /** Protocol 5: the recorder's record, and its point in calibration space. */
  let oldCalibOption: string[] | undefined;
  const oldCalibPoint = ref<Point>();

  const ai = useAiFunction({ adas: 2 });
  const frame = useCalibFrame({
    ai,
    first: { delay: 500, run: (): void => frame.send("$SYSTEMINFO") },
    load: reGetData,
    retry: { every: 300, tries: 3, run: reGetData },
    panel: () => optionObj.value,
    leave: { delay: 100, back: route.path.toLowerCase() !== `/${getQueryString("hash")}`.toLowerCase() },
    masksReplies: true,
    replies: {
      $NEWCALIBPICANDINFO: (_, text) => drawCustomData(text),
      $ADAS: byVerionGetPoint,
      "$ALGPARAMGET,ADAS": byVerionGetPoint,
      $WEB3VERSION() {
        if (version === 6) frame.ready.value = false;
        version = 5;
        initLoad();
      },
      $AIINFO(fields) {
        if (ai.takeSlot(frame, fields)) frame.send("$WEB3VERSION");
      },
      $GPSSIMUSPEED: (fields): void => speed.take(fields),
      SYSTEMINFO(fields) {
        if (!ai.takeRunning(frame, fields, "ADAS")) loading.value = false;
      },
    },
    onStatus: (ok): void => frame.tell(ok, false),
    draw(): Shape[] {
      const size = frame.size.value;
      if (drawn.value === 6 && newCalibPoint.value) return laneShapes(newCalibPoint.value, historyPoint.value, size);
      return drawn.value === 5 && oldCalibPoint.value ? pointShapes(oldCalibPoint.value, size) : [];
    },
    drag({ x, y }) {
      const point = oldCalibPoint.value && [toCanvas(oldCalibPoint.value, frame.scaleObj.value)];
      const picked = getClickDrawLine(x, y, (version === 6 ? newCalibPoint.value : point) ?? [], maxRange);
      return picked < 0 ? undefined : (touch): void => movePoint(picked, touch);
    },
  });
  const speed = useSpeed(frame, "$GPSSIMUSPEED", () => hasFigure);
  /** What the direction pad moves: without a picture nothing, as a drag. */
  const padPoint = computed((): Partial<Point> => (frame.pane.value?.hasPicture && oldCalibPoint.value) || {});

  function initLoad() {
    frame.send("$GPSSIMUSPEED");
    frame.send(parameterQuery(version));
  }

  function reGetData() {
    frame.mask(true);
    frame.hide();
    hasFigure = false;
    drawn.value = undefined;
    cameraParam = {};
    oldCalibOption = undefined;
    oldCalibPoint.value = undefined;
    // Without its camera the start goes on from its first question.
    if (frame.currentChnnel.value === -1) return frame.send("$SYSTEMINFO");
    if (version === 6) frame.send("$WEB3VERSION");
    initLoad();
  }

  function byVerionGetPoint(_: string[], text: string) {
    frame.mask(false);
    if (version === 6) takeParameters(text);
    else takeRecord(readRecord(text) ?? []);
  }

  function takeParameters(text: string) {
    const values = readJson(text);
    if (!values && text.includes("{")) return;
    if (values) {
      cameraParam = values;
      const [x, y] = [Number(values.nCalibPointX), Number(values.nCalibPointY)];
      historyPoint.value = x ? { x, y: y || 0 } : { x: 0, y: 0 };
    }
    frame.send("$NEWCALIBPICANDINFO,ADAS");
  }

  function drawCustomData(text: string) {
    const lanes = readLanes(text);
    loading.value = false;
    frame.mask(false);
    if (!lanes) return;
    showFigure(6, () => {
      newCalibPoint.value = placeLanes(lanes, frame.scaleObj.value);
    });
  }

  function takeRecord(fields: string[]) {
    loading.value = false;
    const point = pointOfRecord(fields);
    if (!point) return;
    const stored = listOf(measuresOfRecord(fields)).join();
    const isUnsaved = (measures: Measures) => listOf(measures).join() !== stored && objectionTo(measures) === undefined;
    showFigure(5, () => {
      // What was typed on the page before holds, and only a Save writes it. The open panel's arrow may still drop its own.
      const held = showRight.value ? measuresBefore : optionObj.value;
      oldCalibOption = isUnsaved(held) ? withMeasures(fields, held) : fields;
      oldCalibPoint.value = point;
      if (isUnsaved(optionObj.value)) frame.edit();
    });
  }

  function showFigure(protocol: 5 | 6, place: () => void) {
    hasFigure = true;
    frame.later(drawDelay, () =>
      frame.show(() => {
        place();
        drawn.value = protocol;
      }),
    );
  }

  function movePoint(picked: number, touch: Point) {
    if (!drawn.value) return;
    if (version === 5) handlePositionChange(toCalibration(touch, frame.scaleObj.value));
    else newCalibPoint.value &&= moveDrawVertexRound(newCalibPoint.value, picked, touch.x);
  }

  function handlePositionChange(point: Point) {
    frame.edit();
    oldCalibPoint.value = point;
    drawn.value = 5;
  }

  /** The point that a Save writes, in calibration space; undefined when the recorder's figure gives none. */
  function calibrationPoint() {
    if (!frame.holdsFigure()) return undefined;
    if (version === 5) return oldCalibOption && oldCalibPoint.value;
    const point =
      newCalibPoint.value && toCalibration(calculateIntersection(newCalibPoint.value), frame.scaleObj.value);
    return point && Number.isFinite(point.x + point.y) ? point : undefined;
  }

  function saveOption() {
    const objection = objectionTo(optionObj.value);
    if (objection !== undefined) return void showToast(t(`adas.msg[${objection}]`));
    const point = calibrationPoint();
    if (!point) return frame.change(null);
    const outside = bandObjection(point, version);
    if (outside !== undefined) return void showToast(t(`adas.calibMsg[${outside}]`));

    frame.mask(true);
    showRight.value = false;
    oldCalibOption &&= withMeasures(oldCalibOption, optionObj.value);
    frame.save(() => [
      oldCalibOption ? recordSetting(oldCalibOption, point) : jsonSetting(optionObj.value, point, cameraParam),
    ]);
  }

  function openOptions() {
    measuresBefore = { ...optionObj.value };
    showRight.value = true;
  }

  /** The options panel's back arrow drops the edits. */
  function onClickLeft() {
    if (oldCalibOption) optionObj.value = measuresOfRecord(oldCalibOption);
    else if (version === 5 || !drawn.value) optionObj.value = measuresBefore;
  }

  return {
    frame,
    speed,
    optionObj,
    showRight,
    loading,
    padPoint,
    handlePositionChange,
    saveOption,
    openOptions,
    onClickLeft,
  };
}
