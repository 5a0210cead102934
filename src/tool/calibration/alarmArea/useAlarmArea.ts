import { computed, ref, shallowRef } from "vue";
import { setting } from "../../kit/command.ts";
import { type Point, singlePoint } from "../../picture/geometry.ts";
import { pointFields } from "../frame/points.ts";
import type { Shape } from "../frame/shapes.ts";
import { useCalibFrame } from "../frame/useCalibFrame.ts";
import { useSpeed } from "../frame/useSpeed.ts";
import { checkDragPoint, outlineShapes, placeOutline, readOutline, updateDragPoint } from "./outline.ts";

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
  const renderPoints = shallowRef<Point[]>();
  const isFetching = ref(false);
  const shown = computed(() => (isFetching.value ? undefined : renderPoints.value));
  let dragPointIndex = -1;

  const frame = useCalibFrame({
    slots: { [name.toLowerCase()]: slot },
    first: { delay: 0, run: (): void => frame.send("$SYSTEMINFO") },
    load: reGetData,
    retry: { every: 300, tries: 3, run: reGetData },
    leave: { delay: 100 },
    masksReplies: true,
    replies: {
      SYSTEMINFO: (fields): void => void frame.takeRunning(fields, name),
      $AIINFO(fields) {
        if (frame.takeSlot(fields)) frame.send("$WEB3VERSION");
      },
      $WEB3VERSION() {
        frame.send(speedCommand);
        frame.later(areaDelay, () => frame.send(`${command}GET`));
      },
      [speedCommand]: (fields): void => speed.take(fields),
      [command]: takeArea,
    },
    draw: (): Shape[] => (shown.value ? outlineShapes(shown.value) : []),
    drag: {
      start(touch) {
        dragPointIndex = checkDragPoint(shown.value ?? [], touch);
      },
      move(touch) {
        if (!shown.value || dragPointIndex < 0) return;
        renderPoints.value = updateDragPoint(shown.value, dragPointIndex, touch, frame.size.value);
      },
      end() {
        dragPointIndex = -1;
      },
    },
  });
  const speed = useSpeed(frame, speedCommand, () => shown.value !== undefined);

  function reGetData() {
    isFetching.value = true;
    frame.mask(true);
    frame.send("$AIINFO");
  }

  function takeArea(fields: string[]) {
    frame.mask(false);
    const area = readOutline(fields, corners);
    if (area) {
      frame.show(() => {
        renderPoints.value = placeOutline(area, frame.scale.value);
        dragPointIndex = -1;
      });
    }
    // A garbled reply brings the last outline back only if that still fits the canvas.
    isFetching.value = !frame.ready.value;
  }

  function saveOption() {
    frame.save(() => {
      if (!shown.value) return null;
      frame.mask(true);
      return setting(`${command}SET`, pointFields(singlePoint(shown.value, "large", frame.scale.value)));
    });
  }

  return { frame, speed, saveOption };
}
