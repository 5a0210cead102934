import { shallowRef } from "vue";
import { setting } from "../../kit/command.ts";
import { useAiFunction } from "../frame/aiFunction.ts";
import type { Shape } from "../frame/shapes.ts";
import { useCalibFrame } from "../frame/useCalibFrame.ts";
import { useSpeed } from "../frame/useSpeed.ts";
import { type Point, pointFields, readPoints } from "../kit/points.ts";
import { checkDragPoint, outlineShapes, placeOutline, storeOutline, updateDragPoint } from "./outline.ts";

interface AlarmFunction {
  /** As the recorder lists it among the running ones, and as its commands begin. */
  name: "CMS" | "OM";
  /** Its place in "$AIINFO". */
  slot: number;
  corners: number;
  speedCommand: string;
}

const areaDelay = 500;

/** The canvas of an AI function whose alarm area is one closed outline, and its talk with the recorder. */
export function useAlarmArea({ name, slot, corners, speedCommand }: AlarmFunction) {
  const command = `$${name}ALARMCALIB`;
  /** In canvas pixels. */
  const renderPoints = shallowRef<Point[]>([]);
  /** The area as it came last, and as it was laid on the canvas then. */
  let received: Point[] = [];
  let placed: Point[] = [];

  const ai = useAiFunction({ [name.toLowerCase()]: slot });
  const frame = useCalibFrame({
    ai,
    first: { delay: 0, run: (): void => frame.send("$SYSTEMINFO") },
    load: reGetData,
    retry: { every: 300, tries: 3, run: reGetData },
    leave: { delay: 100 },
    masksReplies: true,
    replies: {
      SYSTEMINFO: (fields): void => void ai.takeRunning(frame, fields, name),
      $AIINFO(fields) {
        if (ai.takeSlot(frame, fields)) frame.send("$WEB3VERSION");
      },
      $WEB3VERSION() {
        frame.send(speedCommand);
        frame.later(areaDelay, () => frame.send(`${command}GET`));
      },
      [speedCommand]: (fields): void => speed.take(fields),
      [command]: takeArea,
    },
    draw: (): Shape[] => (frame.isShown.value ? outlineShapes(renderPoints.value) : []),
    drag(start) {
      const dragPointIndex = checkDragPoint(renderPoints.value, start);
      if (dragPointIndex < 0) return undefined;
      return (touch): void => {
        renderPoints.value = updateDragPoint(renderPoints.value, dragPointIndex, touch, frame.size.value);
      };
    },
  });
  const speed = useSpeed(frame, speedCommand, () => frame.isShown.value);

  function reGetData() {
    frame.hide();
    frame.mask(true);
    frame.send("$AIINFO");
  }

  function takeArea(fields: string[]) {
    frame.mask(false);
    const area = readPoints(fields, corners);
    if (!area) return frame.restore();
    frame.show(() => {
      received = area;
      placed = placeOutline(area, frame.scaleObj.value);
      renderPoints.value = placed;
      frame.drag.end();
    });
  }

  function saveOption() {
    frame.save(() => {
      frame.mask(true);
      const area = storeOutline(renderPoints.value, placed, received, frame.scaleObj.value);
      return setting(`${command}SET`, pointFields(area));
    });
  }

  return { frame, speed, saveOption };
}
