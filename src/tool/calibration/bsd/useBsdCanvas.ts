/*
 * Loads a camera's options, speeds and warning zones from the recorder, lets the zones be dragged
 * on the canvas, and sends changes back. Loading is a chain: the reply to "$AIINFO" starts
 * calibration mode and the timed questions, the options' reply asks for the zones, and the zones'
 * reply shows the figure. The options must come first, since their type and mode decide how the
 * zones are inset and which handles they get. Saves share `due`, which pairs the results with the
 * settings sent.
 */
import { showToast } from "vant";
import { computed, shallowRef } from "vue";
import { isOnWifi } from "../../startQuery.ts";
import { t } from "../../texts.ts";
import { useAiFunction } from "../frame/aiFunction.ts";
import { readFlatJson, readJson } from "../frame/replies.ts";
import { handleRadius, type Shape } from "../frame/shapes.ts";
import { useCalibFrame } from "../frame/useCalibFrame.ts";
import { getClickDrawLine } from "../kit/points.ts";
import { fisheyeHandles } from "./fisheye.ts";
import { followTouch, type Handle, placeOf, zoneShapes } from "./handles.ts";
import { FISHEYE, ORDINARY, optionsQuery } from "./options.ts";
import { ordinaryHandles } from "./ordinary.ts";
import { useCalibMode } from "./useCalibMode.ts";
import { useOptions } from "./useOptions.ts";
import { rangesQuery, useSpeedLimits } from "./useSpeedLimits.ts";
import {
  applyInset,
  changePointFactor,
  intoPicture,
  readZones,
  type Sides,
  undoInset,
  zonesQuery,
  zonesSetting,
} from "./zones.ts";

/** Recorders begin the replies of the algorithm in either way. */
const algorithmMarks = [1, 2, 3, 4].flatMap((number) => [`$BSD${number}`, `$ALGPARAMGET,BSD${number}`]);
/**
 * In milliseconds. The options are asked for at 100, so over Wi-Fi the zones' question goes out
 * after the last one of `takeCamera`, at 750.
 */
const wifiZoneDelay = 800;

/** The canvas of a blind-spot camera and its talk with the recorder, which is in calibration mode meanwhile. */
export function useBsdCanvas() {
  /** In canvas pixels. */
  const calibrationPoint = shallowRef<Sides>();
  // Whether `calibrationPoint` holds inset points. It is kept apart from `isHighMode`, which may
  // change later, while a save must undo just what was done to these points.
  let isInset = false;
  /** The results that the last Save still waits for. */
  let due = { count: 0, hasFailed: false };

  const ai = useAiFunction({ bsd1: 3, bsd2: 4, bsd3: 5, bsd4: 6 });
  const frame = useCalibFrame({
    ai,
    first: { delay: 500, run: reGetData },
    load: reGetData,
    retry: { every: 200, tries: 10 },
    leave: { delay: 200, before: (): void => setCalibMode(0) },
    replies: {
      $BSDCHNINFO: (fields): void => speedObj.takeDirection(fields),
      $AIINFO: takeCamera,
      ...Object.fromEntries(algorithmMarks.map((mark) => [mark, takeAlgorithm])),
      $BSDAIPARAM(fields) {
        const link = speedObj.getOriginalOption(fields);
        // False is a valid link; only undefined says that the reply had no usable speeds.
        if (link !== undefined) options.takeLink(link);
      },
    },
    onStatus: takeResult,
    draw: (): Shape[] => (shown.value ? zoneShapes(shown.value, handles.value) : []),
    drag({ x, y }) {
      const sides = calibrationPoint.value;
      // For any other type `handles` falls back to the ordinary ones, so the figure is drawn but
      // can't be dragged.
      if (!sides || ![ORDINARY, FISHEYE].includes(options.optionObj.cameraType)) return undefined;
      const topPoint = handles.value.map((handle) => placeOf(sides, handle));
      const clickRound = getClickDrawLine(x, y, topPoint, handleRadius);
      return (touch): void => {
        // Looked up anew at each touch, as the handles are computed again when the options or the
        // canvas size change. Where no disc was hit there is no handle, and nothing moves.
        const handle = handles.value[clickRound];
        if (handle) calibrationPoint.value &&= followTouch(calibrationPoint.value, handle, touch);
      };
    },
  });
  // The callbacks above use this and the constants below, which works only because they run later;
  // one called during `useCalibFrame` would throw.
  const tempBsd = ai.word?.toUpperCase() ?? "";
  const options = useOptions(tempBsd);
  const speedObj = useSpeedLimits(tempBsd);

  const shown = computed(() => (frame.isShown.value ? calibrationPoint.value : undefined));
  const handles = computed((): Handle[] =>
    options.optionObj.cameraType === FISHEYE
      ? fisheyeHandles(options.isHighMode, frame.size.value)
      : ordinaryHandles(options.ordinaryDir, options.isOrdinaryHighMode, frame.size.value),
  );

  const setCalibMode = useCalibMode(frame.currentChnnel);

  function reGetData() {
    frame.hide();
    frame.mask(true);
    frame.send("$AIINFO");
  }

  function takeCamera(fields: string[]) {
    if (!ai.takeSlot(frame, fields)) return;
    setCalibMode(2);
    frame.later(100, () => frame.send(optionsQuery(tempBsd)));
    frame.later(250, () => frame.send(rangesQuery(tempBsd)));
    frame.later(500, () => frame.send("$BSDCHNINFO"));
    if (speedObj.isNewBsdSend) frame.later(750, () => frame.send("$BSDAIPARAM"));
  }

  // Replies are told apart by a key in their text. "SetBsdInstallType" wouldn't do, as both the
  // options' and the ranges' query ask for it.
  function takeAlgorithm(_: string[], text: string) {
    if (text.includes("nFirstRcPts")) takeZones(readJson(text));
    else if (text.includes("SetBsdAlarmSpeedLimit")) speedObj.takeRanges(readFlatJson(text) ?? {});
    else if (text.includes("SetAttachTurnRightLight")) takeOptions(readFlatJson(text));
    else frame.mask(false);
  }

  function takeOptions(values?: Record<string, unknown>) {
    if (!values) return;
    options.take(values);
    frame.later(isOnWifi() ? wifiZoneDelay : 0, () => frame.send(zonesQuery(tempBsd)));
  }

  function takeZones(values?: Record<string, unknown>) {
    if (!values) return;
    frame.mask(false);
    options.takeLink(values.nAttachTurnRightLight === 1);
    const sides = readZones(values);
    // The mask is off by now, and the link is taken even if the reply has no readable zones.
    if (!sides) return frame.restore();
    frame.show(() => {
      isInset = options.isHighMode;
      calibrationPoint.value = changePointFactor(isInset ? applyInset(sides) : sides, "small", frame.scaleObj.value);
    });
  }

  /** Each success fetches anew: the recorder may have made new zones, whatever becomes of the speeds. */
  function takeResult(ok: boolean): void {
    // Once a failure has been told, the remaining results of that save stay silent. Of two
    // settings, a failure and then a success tell only the failure; a success and then a failure
    // tell both. With nothing due, a result is told in any case.
    const { count, hasFailed } = due;
    due = { count: count - 1, hasFailed: hasFailed || !ok };
    if (count <= 0 || !hasFailed) frame.tell(ok);
  }

  // Each setting is sent by itself, because `takeResult` counts one result for each. `due` is set
  // before the first one goes out, so that no result can meet the old count.
  function saveConfig(settings: string[] | null, send = frame.change) {
    if (!settings) return void frame.change(null);
    due = { count: settings.length, hasFailed: false };
    frame.mask(true);
    for (const setting of settings) send([setting]);
  }

  function paramSave() {
    // Undoes the steps of `takeZones` in reverse: first the scale, then the inset if there was
    // one.
    const sides = frame.holdsFigure() && shown.value && changePointFactor(shown.value, "large", frame.scaleObj.value);
    if (!sides) return saveConfig(null);
    saveConfig([zonesSetting(tempBsd, intoPicture(isInset ? undoInset(sides) : sides))], (zones) =>
      frame.save(() => zones),
    );
  }

  /** Whether the speeds may be written; if not, it says why. */
  function acceptsSpeeds() {
    const objection = speedObj.objection();
    if (objection !== undefined) showToast(t(`adas.speedError[${objection}]`));
    return objection === undefined;
  }

  // Both parts are built before anything is sent, so if either can't be, neither goes out. An
  // empty list of speeds is no failure: the options then go alone, as on older recorders, whose
  // speeds are saved by `speedConfirm`.
  function saveOptions() {
    const sendsSpeeds = speedObj.isNewBsdSend && speedObj.isRead();
    if (sendsSpeeds && !acceptsSpeeds()) return;
    const own = options.setting();
    const speeds = sendsSpeeds ? speedObj.setting(options.optionObj.rightAttach) : [];
    if (!own || !speeds) return saveConfig(null);
    options.isOpen = false;
    options.takeLink(options.optionObj.rightAttach);
    saveConfig([own, ...speeds]);
  }

  function speedConfirm() {
    if (!acceptsSpeeds()) return;
    speedObj.isOpen = false;
    // Takes the link last told or sent, not the panel's switch, which may hold an edit that isn't
    // saved.
    saveConfig(speedObj.setting(options.link));
  }

  return { frame, options, speedObj, paramSave, saveOptions, speedConfirm };
}
