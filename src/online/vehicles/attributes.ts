import type { DevicesAttributeInfo } from "../../protocol/platform/gen/platform_pb.ts";
import type { ValueRow } from "../kit/valueRow.ts";
import { type OnlineText, t } from "../texts/catalogue.ts";

const ID = "src-views-components-CarSelect-carSearch-lang-";
/** Stands among the algorithm's versions while the disk is sound. */
const NO_DISK_ERROR = "HDDERR:0";

/** One text for each of the first flags: from one list of the catalogue when it is set, else from the next. */
const flagTexts = (flags: number[], count: number, whenSet: number) =>
  flags
    .slice(0, count)
    .map((flag, place) => t(`carList.list${flag === 1 ? whenSet : whenSet + 1}_${place + 1}` as OnlineText));

const pieces = (versions: string) => versions.split("/").filter(Boolean);

export function attributeRows(device: DevicesAttributeInfo): ValueRow[] {
  const text = (id: string, label: OnlineText, value: string) => ({ id: ID + id, label: t(label), value });
  const tags = (name: "terminalType" | "unwire" | "algorithm" | "gnss", tags: string[], tagName = name) => ({
    id: ID + name,
    label: t(`query.${name}`),
    tags,
    tagId: `${ID}${tagName}-tag-`,
  });
  const number = BigInt(device.devIdNum);
  const algorithms = pieces(device.adasVersion).filter((piece) => piece !== NO_DISK_ERROR);
  return [
    { id: `${ID}id`, label: "ID:", value: number ? String(BigInt.asUintN(32, number)) : "" },
    text("deviceId", "query.deviceId1", device.deviceId),
    text("terminalModel", "query.terminalModel", device.deviceModel),
    text("SIM", "query.SIM", device.simCard),
    text("hardware", "query.hardware", device.hwVersion),
    text("software", "query.software", device.sfVersion),
    text("MCU", "query.MCU", device.mcuVersion),
    tags("terminalType", flagTexts(device.deviceType, 6, 1)),
    tags("unwire", pieces(device.wirelessVersion)),
    tags("algorithm", algorithms, "unwire"),
    tags("gnss", flagTexts(device.gnssModule, 4, 3)),
  ];
}
