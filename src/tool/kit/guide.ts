import { useRoute } from "vue-router";
import type { RoutePath } from "../../protocol/startQuery.ts";
import { router } from "../router.ts";
import { getQueryString } from "../startQuery.ts";

/**
 * The guided setup: the settings pages that an installer walks through, in order. On a vehicle of the platform the two
 * pages that could cut its connection are left out.
 */
export function guideSteps(onPlatform: boolean): RoutePath[] {
  const steps = [
    "CarInfo@$BUS@0@2@车辆信息@8@treeDemo_17@10001",
    "3G4G@$DIAL@0@25@拨号@8@treeDemo_46@10001",
    "WifiSettings@$WIFILIST@0@401@WIFI设置@8@treeDemo_50@10001",
    "PlatformSettings@$JTSVR@0@40@平台配置@8@treeDemo_6@10001",
    "CameraSettings@$CAMERAMODE@0@5@摄像头设置@8@treeDemo_54@10001",
    "Alarm@$BUS@0@2@IO输入@8@treeDemo_17@10001",
    "ADAS@$ADASCALIBRATION@0@5@ADAS@8@treeDemo_54@10001",
    "DSM1@$DSMCALIBRATION,DSM1@0@5@BSM1@8@treeDemo_54@10001",
  ];
  return onPlatform ? steps.toSpliced(1, 2) : steps;
}

export const GUIDEARRAY = guideSteps(getQueryString("useMode") !== undefined);

/** Set once the user has moved between steps: from then on, Back on the first step asks before it ends the guide. */
export let hasMoved = false;

let lastStep = 0;

export interface Entry {
  /** The page's first query command. */
  command: string;
  /** The last field, by which an entry picks one of a page's variants. */
  variant: string;
  /** The page's step of the guided setup; undefined outside it. */
  step: number | undefined;
  /** The step at which the guided setup stands, also on a page that a step has opened; undefined outside it. */
  guideIndex: number | undefined;
  /** All fields of the entry. */
  fields: string[];
}

/**
 * The entry with which the shown page was opened: its step of the guide, else the menu entry. A page that was opened
 * without one asks with its own command.
 */
export function useEntry(ownCommand = ""): Entry {
  const { path, query } = useRoute();
  const start = (getQueryString("param") ?? "").split("@");
  const isStarted = start[7] === "10001" && start[0] === GUIDEARRAY[0]?.split("@")[0];
  const isStartRoute = path.toLowerCase() === `/${start[0]}`.toLowerCase();
  const step = query.guide ? Number(query.step) : isStarted && isStartRoute ? 0 : undefined;
  lastStep = step ?? lastStep;
  const fields = query.guide ? (GUIDEARRAY[lastStep] ?? "").split("@") : start;
  return {
    command: fields[1] || ownCommand,
    variant: fields.at(-1) ?? "",
    step,
    guideIndex: step ?? (isStarted ? lastStep : undefined),
    fields,
  };
}

/** How long the move to a step takes: the recorder needs a moment, before the ADAS step a longer one. */
export const moveTime = (step: number, from: number) => (step > from && step === GUIDEARRAY.length - 2 ? 3000 : 1000);

/** The move to a step that waits for its pause to end. Back gives it up. */
export const nextMove = { giveUp() {} };

/** Opens a step, each time as a new page that carries its own step. */
export function moveTo(step: number) {
  hasMoved = true;
  router.push({ path: `/${GUIDEARRAY[step]?.split("@")[0]}`, query: { guide: "true", step } });
}
