import { tidy } from "../../kit/numbers.ts";

export const ORDINARY = 0;
export const FISHEYE = 1;

/** Lengths are centimetres, and each level is the step from the one before; the recorder adds them up, in tenths. */
export interface Options {
  cameraHeight: string;
  cameraType: number;
  cameraPosition: number;
  level1: string;
  level2: string;
  level3: string;
  sensor: string;
  cameraFocal: string;
  rightAttach: boolean;
}

export const startOptions: Options = {
  cameraHeight: "0",
  cameraType: ORDINARY,
  cameraPosition: 0,
  level1: "0",
  level2: "0",
  level3: "0",
  sensor: "",
  cameraFocal: "",
  rightAttach: false,
};

/** Direction, offset and the vehicle's direction in the picture, by camera type and position. */
const mapkeyLoc = [
  [
    [1, 2, 3],
    [1, 0, 1],
  ],
  [
    [0, 1, 2],
    [1, 2, 2],
    [2, 2, 2],
  ],
];

type Values = Record<string, unknown>;
const numberOf = (value: unknown) => Number.parseFloat(String(value));

export function optionsQuery(name: string) {
  const asked = { SetAutoCreateWarnAreaPts: "", SetBsdInstallType: "", SetAttachTurnRightLight: "" };
  return `$ALGPARAMGET,${name},${JSON.stringify(asked)}`;
}

function positionOf(values: Values) {
  if (values.nBsdCameraType === ORDINARY) return values.nCarDirectionInImage === 1 ? 1 : 0;
  if (values.nBsdCameraType === FISHEYE) return [0, 1, 2].find((position) => position === values.nBsdInstallDirection);
}

/** The form after a reply. A length that the reply lacks is empty; all else that it lacks stays as it was. */
export function readOptions(values: Values, before: Options): Options {
  const length = (value: unknown, from: unknown = 0) => {
    const tenths = numberOf(value) - numberOf(from);
    return Number.isFinite(tenths) ? String(tidy(tenths / 10)) : "";
  };
  const { nBsdCameraType, fFirstWarnDistance = null, fSecondWarnDistance = null, nAttachTurnRightLight } = values;
  return {
    cameraHeight: length(values.fCameraHeight),
    cameraType: typeof nBsdCameraType === "number" ? nBsdCameraType : before.cameraType,
    cameraPosition: positionOf(values) ?? before.cameraPosition,
    level1: length(fFirstWarnDistance),
    level2: length(fSecondWarnDistance, fFirstWarnDistance),
    level3: length(values.fThirdWarnDistance, fSecondWarnDistance),
    sensor: String(values.fCameraDx ?? before.sensor),
    cameraFocal: String(values.fCameraFocus ?? before.cameraFocal),
    rightAttach: nAttachTurnRightLight === undefined ? before.rightAttach : nAttachTurnRightLight === 1,
  };
}

/** Whether all that shapes the zones is as stored. */
function isChangeParam(form: Options, stored: Options) {
  const levels = form.cameraType === FISHEYE ? [] : (["level1", "level2", "level3"] as const);
  const keys = ["cameraType", "cameraPosition", "cameraHeight", ...levels] as const;
  return keys.every((key) => Number(form[key]) === Number(stored[key]));
}

/**
 * `stored` is the form as it was read from the object `origin`. After a change the setting also has the recorder make
 * new zones. There is none while a field that is shown holds no number.
 */
export function optionsSetting(name: string, form: Options, stored: Options, origin: Values): string | null {
  function tenths(...lengths: string[]) {
    const sum = lengths.reduce((total, length) => total + numberOf(length) * 10, 0);
    return Number.isFinite(sum) ? tidy(sum) : undefined;
  }
  const { cameraType, level1, level2, level3 } = form;
  const fCameraHeight = tenths(form.cameraHeight);
  const fThirdWarnDistance = tenths(level1, level2, level3);
  if (fCameraHeight === undefined || (fThirdWarnDistance === undefined && cameraType !== FISHEYE)) return null;

  const unknownType = [origin.nBsdInstallDirection, origin.nBsdInstallOffset, origin.nCarDirectionInImage];
  const [nBsdInstallDirection, nBsdInstallOffset, nCarDirectionInImage] =
    mapkeyLoc[cameraType]?.[form.cameraPosition] ?? unknownType;
  const renew = isChangeParam(form, stored) ? undefined : "";
  return `$ALGPARAMSET,${name},${JSON.stringify({
    SetAutoCreateWarnAreaPts: renew,
    fCameraHeight,
    fFirstWarnDistance: tenths(level1),
    fSecondWarnDistance: tenths(level1, level2),
    fThirdWarnDistance,
    SetBsdInstallType: renew,
    nBsdCameraType: cameraType,
    nBsdInstallDirection,
    nBsdInstallOffset,
    nCarDirectionInImage,
    SetAttachTurnRightLight: "",
    nAttachTurnRightLight: Number(form.rightAttach),
  })}`;
}
