import { setting } from "../../kit/command.ts";
import { pointFields, readPoints } from "../kit/points.ts";
import { type Scale, singlePoint } from "../kit/space.ts";
import type { Zone } from "./zone.ts";

/** "origin" knows only the counting line, "new" is the multipoint protocol. */
export type DataType = "origin" | "new";

export const zoneQuery = { origin: "$AJSPFSCALIBGET", new: "$AJSPFSCALIBGETMULPOINTGET" };

/** The cameras of the counters in a "$AJSPFSINFO" reply, counted from 1. */
export const readChannels = (fields: string[]) => fields.filter((field) => /^\d+$/.test(field) && Number(field) > 0);

/** The zone of a reply, in calibration space; undefined when points are missing. */
export function readZone(fields: string[], dataType: DataType): Zone | undefined {
  const whole = (place: number) => Number.parseInt(fields[place] ?? "", 10);
  const [direct, originMode, figure] =
    dataType === "new" ? [whole(8), whole(9), fields.slice(10)] : [whole(12), 2, fields.slice(8)];
  const quad = readPoints(fields, 4);
  const line = readPoints(figure, originMode === 2 ? 2 : Math.max(4, Math.floor(figure.length / 2)));
  return quad && line && { quad, line, originMode, direct };
}

export const scaleZone = (zone: Zone, type: "small" | "large", scaleObj: Scale): Zone => ({
  ...zone,
  quad: singlePoint(zone.quad, type, scaleObj),
  line: singlePoint(zone.line, type, scaleObj),
});

export const zoneSetting = (channel: string, { quad, line, originMode, direct }: Zone, dataType: DataType) =>
  dataType === "new"
    ? setting("$AJSPFSCALIBMULPOINTSET", [channel, ...pointFields(quad), direct, originMode, ...pointFields(line)])
    : setting("$AJSPFSCALIBSET", [channel, ...pointFields(quad), ...pointFields(line), direct]);
