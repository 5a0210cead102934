/*
 * Runs the driver camera's calibration page: it finds out what the recorder can do, turns replies
 * into state that the draw callback paints, and sends what the user saves. A start is a chain:
 * $AIINFO gives the slot, then $WEB3VERSION brings the function ids, and these decide which figure
 * is asked for. Replies and drags write the same refs and reactive objects that drawing reads.
 * Saving a rectangle takes two settings, the second sent when the first succeeds, and pending
 * carries that step between them.
 */
import { showToast } from "vant";
import { reactive, shallowRef } from "vue";
import { getProjectId } from "../../kit/functionIds.ts";
import { t } from "../../texts.ts";
import { useAiFunction } from "../frame/aiFunction.ts";
import { panelForm } from "../frame/panelForm.ts";
import { readJson } from "../frame/replies.ts";
import { handleRadius, handles, type Shape } from "../frame/shapes.ts";
import { useCalibFrame } from "../frame/useCalibFrame.ts";
import { useSpeed } from "../frame/useSpeed.ts";
import { getClickDrawLine, type Point } from "../kit/points.ts";
import { extractJsonData } from "../kit/replyJson.ts";
import { toCanvas } from "../kit/space.ts";
import {
  type Angles,
  alarmAreaQuery,
  anglesQuery,
  faceSetting,
  moveCorner,
  readAlarmArea,
  readAngles,
  readDriverPosition,
  rectangleSetting,
} from "./driverArea.ts";
import { autoCalibText, historyText, rectShapes } from "./dsmShapes.ts";

const functionIds = { steeringSides: "314", autoCalib: "338", dragging: "339" };
const drawDelay = 100;

/**
 * The DSM canvas and its talk with the recorder. One that knows steering sides has a driver rectangle for each; any
 * other has an alarm area, which is only shown, and the head angles of its last calibration.
 */
export function useDsmCanvas() {
  /** Until it is known, nobody can tell how this recorder calibrates a face. */
  let version: 5 | 6 | undefined;
  // Empty until the version reply, so has() denies every function before that.
  let supportFunction: string[] = [];
  const has = (name: keyof typeof functionIds) => supportFunction.includes(functionIds[name]);

  const controls = reactive({
    btnShow: false,
    isRudder: false,
    isAllowMove: false,
    isShowSetting: false,
    rudderFlag: 0,
    optionRight: false,
    isAutoCalib: false,
  });

  const fill = panelForm(controls, () => controls.optionRight);
  let isAutoCalibRead = false;

  /** The alarm area, in calibration space. */
  const rectPoint = shallowRef<Point[]>([]);
  /** The driver rectangle, in canvas pixels. */
  const corners = shallowRef<Point[]>([]);
  /** What the recorder has told since the last Refresh. A drag hides it until the next reply. */
  const texts = reactive<{ historyAngle?: Angles; isAutoCalib?: boolean; areHidden?: boolean }>({});
  /** The setting whose result comes next, where more follows from it than a toast. */
  let pending: "rectangle" | "side" | undefined;
  /** A side was tapped since the rectangle came. Results name no setting, so any success may be that side's. */
  let isSideAsked = false;

  const ai = useAiFunction({ dsm1: 0 });
  const frame = useCalibFrame({
    ai,
    first: { delay: 500, run: (): void => frame.send("$AIINFO") },
    load: reGetData,
    retry: { every: 300, tries: 3, run: reGetData },
    leave: { delay: 100 },
    masksReplies: true,
    replies: {
      $AIINFO(fields) {
        if (!ai.takeSlot(frame, fields)) {
          // With no slot the version isn't asked for, and 6 selects the JSON face command. A
          // version that is already known stays.
          version ??= 6;
          return;
        }
        controls.btnShow = true;
        frame.send("$WEB3VERSION");
      },
      GetAlarmArea: (_, text) => takeAlarmArea(text),
      GetDmsCalib(_, text) {
        frame.mask(false);
        const values = readJson(text);
        // Incomplete values make readAngles return undefined, which also removes older angles from
        // the canvas.
        if (values) frame.later(drawDelay, () => showText({ historyAngle: readAngles(values) }));
      },
      $WEB3VERSION: isShowSupportFunc,
      $DRIVERPOSITION: (_, text) => drawLeftOrRightRudder(text),
      $GPSSIMUSPEED: (fields): void => speed.take(fields),
      $DSMAUTOCALIB([state]) {
        frame.mask(false);
        // Anything but zero counts as on, even a missing state, because Number(undefined) is NaN.
        const isAutoCalib = Number(state) !== 0;
        isAutoCalibRead = true;
        fill({ isAutoCalib });
        showText({ isAutoCalib });
      },
    },
    onStatus,
    draw: (): Shape[] => [...figureShapes(), ...(texts.areHidden ? [] : textShapes())],
    drag({ x, y }) {
      const draggingPoint = getClickDrawLine(x, y, corners.value, handleRadius);
      // A negative index means that no corner is under the finger; undefined then declines the
      // drag.
      if (!controls.isAllowMove || draggingPoint < 0) return undefined;
      return (touch): void => {
        // The index is fixed when the drag begins, so the finger keeps its corner even past the
        // opposite side. moveCorner returns a new array, which a shallowRef needs to notice the
        // change.
        corners.value = moveCorner(corners.value, draggingPoint, touch, frame.size.value);
        texts.areHidden = true;
      };
    },
  });
  const speed = useSpeed(frame);

  function figureShapes(): Shape[] {
    // The alarm area is scaled at each drawing and so follows a new canvas size. The driver
    // rectangle is already in pixels of the size it was read at, so it depends on isShown instead.
    if (!controls.isRudder) return rectShapes(rectPoint.value.map((point) => toCanvas(point, frame.scaleObj.value)));
    if (!frame.isShown.value) return [];
    return [...rectShapes(corners.value), ...(controls.isAllowMove ? handles(corners.value) : [])];
  }

  function textShapes(): Shape[] {
    const { historyAngle, isAutoCalib } = texts;
    return [
      ...(historyAngle && !controls.isRudder ? historyText(historyAngle, frame.scaleObj.value) : []),
      ...(isAutoCalib === undefined ? [] : autoCalibText(isAutoCalib, frame.scaleObj.value)),
    ];
  }

  // Only the keys that are passed get overwritten, so angles and automatic calibration can arrive
  // separately; an explicit undefined erases one.
  const showText = (told: typeof texts) => void Object.assign(texts, told, { areHidden: false });
  const askForArea = (): void => frame.send(has("steeringSides") ? "$DRIVERPOSITION" : alarmAreaQuery);

  function isShowSupportFunc() {
    // Any reply counts as version 5, and it also replaces a 6 that was assumed earlier.
    version = 5;
    supportFunction = getProjectId() ?? [];
    frame.send("$GPSSIMUSPEED");
    frame.later(500, () => {
      controls.isRudder = has("steeringSides");
      // This must be set before the corners are asked for: their reply is read with isAllowMove,
      // and default corners would otherwise stay on the border, out of reach.
      controls.isAllowMove = has("dragging");
      askForArea();
    });
    frame.later(1000, () => {
      controls.isShowSetting = has("autoCalib");
      if (controls.isShowSetting) frame.send("$DSMAUTOCALIB");
    });
  }

  function reGetData() {
    frame.mask(true);
    frame.hide();
    showText({ historyAngle: undefined, isAutoCalib: undefined });
    // Resumes the chain where it broke off: without a slot it begins again at $AIINFO, and with a
    // slot but no version at $WEB3VERSION.
    if (frame.currentChnnel.value === -1) frame.send("$AIINFO");
    else if (!version) frame.send("$WEB3VERSION");
    if (has("autoCalib")) frame.send("$DSMAUTOCALIB");
    askForArea();
  }

  function takeAlarmArea(text: string) {
    // A reply in which no JSON is found leaves the mask up. One that is found but can't be read
    // lifts the mask and draws nothing.
    if (!extractJsonData(text)) return;
    frame.mask(false);
    const values = readJson(text);
    if (!values) return;
    frame.later(drawDelay, () =>
      frame.show(() => {
        rectPoint.value = readAlarmArea(values);
      }),
    );
    frame.send(anglesQuery);
  }

  function drawLeftOrRightRudder(reply: string) {
    frame.mask(false);
    const position = readDriverPosition(reply, controls.isAllowMove);
    // An unreadable reply leaves side and corners as they were and goes to restore() instead.
    if (position) {
      controls.rudderFlag = position.side;
      // While a side's result is still due, this reply may describe the side before. The flag then
      // stays set, so that the coming success drops this rectangle too.
      isSideAsked = pending === "side";
      frame.show(() => {
        corners.value = position.corners.map((corner) => toCanvas(corner, frame.scaleObj.value));
      });
    } else frame.restore();
    texts.areHidden = false;
  }

  // Null stands for a setting that can't be made: nothing is sent and the user is told that it
  // failed.
  const saveOriginDsmFace = (): void => frame.change(version ? [faceSetting(version)] : null);

  function saveOption() {
    if (!version) {
      frame.refresh();
      return void showToast(t("toast[4]"));
    }
    const hasRectangle = frame.holdsFigure() && corners.value.length > 0;
    const needsRectangle = has("dragging") && has("steeringSides");
    // Refuses a rectangle that is absent, was read for another canvas size, or may belong to the
    // side shown before.
    if (needsRectangle && (!hasRectangle || pending === "side")) return frame.change(null);
    frame.mask(true);
    if (!has("dragging")) return saveOriginDsmFace();
    // Must be set before the command goes out, since onStatus sends the face command only if it
    // finds this mark.
    pending = "rectangle";
    if (needsRectangle) frame.save(() => rectangleSetting(corners.value, frame.scaleObj.value));
    else frame.change(rectangleSetting([], frame.scaleObj.value));
  }

  function onStatus(ok: boolean) {
    const answered = pending;
    // Cleared before the face command is sent; otherwise that command's own success would send it
    // again, without end.
    pending = undefined;
    // Returns without a message, because the face command's result will bring the one that counts.
    if (ok && answered === "rectangle") return saveOriginDsmFace();
    // The rectangle on the canvas is still that of the side before.
    if (ok && isSideAsked) frame.ready.value = false;
    frame.tell(ok);
  }

  async function clickRudder(side: number) {
    if (!(await frame.mayLeave())) return;
    pending = "side";
    // Outlives pending, which a failure clears, so that a late success is still recognised. The
    // next readable corners reset it.
    isSideAsked = true;
    frame.change([`$DRIVERPOSITION,${side}`]);
  }

  function saveAutoCalib() {
    // The switch starts as off whatever the recorder does, so saving it unread could turn the
    // automatic calibration off.
    if (!isAutoCalibRead) return frame.change(null);
    controls.optionRight = false;
    fill({ isAutoCalib: controls.isAutoCalib }); // as the recorder will tell it
    frame.change([`$DSMAUTOCALIB,${Number(controls.isAutoCalib)}`]);
  }

  return { frame, speed, controls, saveOption, clickRudder, saveAutoCalib };
}
