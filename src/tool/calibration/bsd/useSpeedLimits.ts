import { reactive } from "vue";
import { setting } from "../../kit/command.ts";
import { useCarStore } from "../../stores.ts";
import { panelForm } from "../frame/panelForm.ts";

/** By direction, as "$BSDCHNINFO" counts them. */
const rangeKeys = ["nFrontAlarmSpeedLimit", "nRightAlarmSpeedLimit", "nLeftAlarmSpeedLimit", "nBackAlarmSpeedLimit"];
const topSpeed = 50;

const whole = (value: unknown) => Number.parseInt(String(value), 10);

export function rangesQuery(name: string) {
  const asked = { SetBsdAlarmSpeedLimit: "", SetBsdWarnAreaDouble: "", SetBsdInstallType: "" };
  return `$ALGPARAMGET,${name},${JSON.stringify(asked)}`;
}

export type SpeedLimits = ReturnType<typeof useSpeedLimits>;

/**
 * The speeds in km/h between which a camera raises alarms. Older recorders keep a range for each direction, newer ones
 * (`isNewBsdSend`) one for the camera, in "$BSDAIPARAM".
 */
export function useSpeedLimits(name: string) {
  const car = useCarStore();
  let speedOriginList: Record<string, unknown> | undefined;
  /** Until the recorder or the user has named the direction, the speeds shown are not the recorder's. */
  let hasDirection = false;
  let hasAiParam = false;

  const entryOf = (fields: string[]) => fields.find((entry) => entry.includes(name))?.split("*") ?? [];
  const range = () => [whole(speedObj.minSpeed), whole(speedObj.maxSpeed)] as const;

  function readRange() {
    const read = speedOriginList?.[rangeKeys[speedObj.direction] ?? ""];
    const [min, max] = Array.isArray(read) ? read : [];
    return { minSpeed: String(whole(min) || 0), maxSpeed: String(whole(max) || 0) };
  }

  const speedObj = reactive({
    isOpen: false,
    direction: 0,
    minSpeed: "10",
    maxSpeed: "20",

    get isNewBsdSend() {
      return car.functionListStr.includes("319");
    },

    chooseDirection(direction: number) {
      const isNews = direction !== speedObj.direction || !(hasDirection || speedObj.isNewBsdSend);
      hasDirection = true;
      speedObj.direction = direction;
      // The one range of a newer recorder holds for all directions.
      if (!isNews || (speedObj.isNewBsdSend && hasAiParam)) return;
      // What was typed was meant for the direction before.
      Object.assign(speedObj, readRange());
      fill(readRange());
    },

    takeRanges(values: Record<string, unknown>) {
      if (!rangeKeys.some((key) => Array.isArray(values[key]))) return;
      const wasMissing = !speedOriginList?.[rangeKeys[speedObj.direction] ?? ""];
      speedOriginList = values;
      if (wasMissing && hasDirection && !speedObj.isNewBsdSend) fill(readRange());
    },

    /** Takes the fields of "$BSDCHNINFO". */
    takeDirection(fields: string[]) {
      const direction = whole(entryOf(fields)[2]);
      const isKept = speedObj.isOpen && hasDirection;
      if (!Number.isNaN(direction) && !isKept) speedObj.chooseDirection(direction);
    },

    /** Takes the fields of "$BSDAIPARAM", and gives the right-turn link that comes with the speeds. */
    getOriginalOption(fields: string[]): boolean | undefined {
      const [, link, min = Number.NaN, max = Number.NaN] = entryOf(fields).map(whole);
      if (Number.isNaN(min + max)) return;
      hasAiParam = true;
      fill({ minSpeed: String(min), maxSpeed: String(max) });
      return link === 1;
    },

    /** The place in `adas.speedError` of what is wrong with the speeds. */
    objection(): number | undefined {
      const [min, max] = range();
      if (min > max) return 0;
      return min >= 0 && max <= topSpeed ? undefined : 1;
    },

    /** Whether the reply has come that the setting of the speeds is built from. */
    isRead: (): boolean => (speedObj.isNewBsdSend ? hasAiParam : hasDirection && speedOriginList !== undefined),

    setting(rightAttach: boolean): string[] | null {
      if (!speedObj.isRead()) return null;
      if (speedObj.isNewBsdSend) return setting("$BSDAIPARAM", [[name.replace(/\D/g, ""), rightAttach, ...range()]]);
      const key = rangeKeys[speedObj.direction];
      return key ? [`$ALGPARAMSET,${name},${JSON.stringify({ [key]: range(), SetBsdAlarmSpeedLimit: "" })}`] : null;
    },
  });
  const fill = panelForm(speedObj, () => speedObj.isOpen);
  return speedObj;
}
