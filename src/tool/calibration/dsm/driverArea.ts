import { parseCommand, setting } from "../../kit/command.ts";
import { clampToCanvas, type Point, pointFields, readPairs, type Size } from "../kit/points.ts";
import { calibrationSpace, type Scale, singlePoint } from "../kit/space.ts";

/** The reference head angles of a face calibration: turn and tilt. */
export interface Angles {
  fDmsYaw: number;
  fDmsPitch: number;
}

export const alarmAreaQuery = '$ALGPARAMGET,DSM1,{"GetAlarmArea":""}';
export const anglesQuery = '$ALGPARAMGET,DSM1,{"GetDmsCalib":""}';

export const faceSetting = (version: 5 | 6) =>
  version === 5 ? "$DSMCALIBRATION,DSM1,1,1" : '$ALGPARAMSET,DSM1,{"fDmsYaw":0,"fDmsPitch":0,"SetDmsCalib":""}';

const isCalibDefault = (reply: string) =>
  ["$DRIVERPOSITION,0,640*0,1280*0,1280*360,640*360;", "$DRIVERPOSITION,1,0*0,640*0,640*360,0*360;"].includes(reply);

/** The recorder's defaults lie on the picture's border, where no finger can take them. */
const dealBoundaryPoint = (corner: Point) => clampToCanvas(corner, calibrationSpace, 20);

const dragMargin = 12;

const isPoint = (point?: Partial<Point>): point is Point => Number.isFinite(point?.x) && Number.isFinite(point?.y);

/**
 * The steering side (0 left, 1 right, 2 centre) and its corners, clockwise from the top left; undefined unless the
 * reply holds all four.
 */
export function readDriverPosition(reply: string, isAllowMove: boolean) {
  const [side = "", ...fields] = parseCommand(reply).fields;
  const corners = readPairs(fields, 4);
  if (!corners) return undefined;
  const pullsIn = isAllowMove && isCalibDefault(reply);
  return { side: Number.parseInt(side, 10), corners: pullsIn ? corners.map(dealBoundaryPoint) : corners };
}

/** The points of an alarm-area reply; none when one of them is no point. */
export const readAlarmArea = ({ AlarmArea }: Record<string, unknown>): Point[] =>
  Array.isArray(AlarmArea) && AlarmArea.every(isPoint) ? AlarmArea : [];

export const readAngles = ({ fDmsYaw, fDmsPitch }: Record<string, unknown>): Angles | undefined =>
  typeof fDmsYaw === "number" && typeof fDmsPitch === "number" ? { fDmsYaw, fDmsPitch } : undefined;

/** For each corner, the one above or below it and the one beside it. */
const sharesX = [3, 2, 1, 0];
const sharesY = [1, 0, 3, 2];

/** Moves a corner, and its neighbours so that the rectangle stays upright. It may pass the opposite side. */
export function moveCorner(corners: Point[], dragged: number, touch: Point, size: Size): Point[] {
  const target = clampToCanvas(touch, size, dragMargin);
  return corners.map(({ x, y }, index) => ({
    x: index === dragged || index === sharesX[dragged] ? target.x : x,
    y: index === dragged || index === sharesY[dragged] ? target.y : y,
  }));
}

export function rectangleSetting(corners: Point[], scaleObj: Scale) {
  return setting("$NEWDSMCALIBRATION", pointFields(singlePoint(corners, "large", scaleObj)));
}
