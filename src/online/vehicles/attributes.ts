/*
 * Turns a device's attributes into labelled rows, in the order in which they are listed. A row
 * carries either one text or several tags, and the tags come from packed fields that the protocol
 * helpers unpack. Labels are translated when the rows are built, so they keep the language of that
 * moment.
 */
import { flagKeys, unpackAttributes } from "../../protocol/platform/attributes.ts";
import type { DevicesAttributeInfo } from "../../protocol/platform/gen/platform_pb.ts";
import type { ValueRow } from "../kit/valueRow.ts";
import { type OnlineText, t } from "../texts/catalogue.ts";

const ID = "src-views-components-CarSelect-carSearch-lang-";

const flagTexts = (...flags: Parameters<typeof flagKeys>) => flagKeys(...flags).map((key) => t(key as OnlineText));

export function attributeRows(device: DevicesAttributeInfo): ValueRow[] {
  const text = (id: string, label: OnlineText, value: string) => ({ id: ID + id, label: t(label), value });
  // `tagName` sets the beginning of the tags' ids apart from the row's own id. The algorithm row
  // uses this to give its tags the same beginning as those of the `unwire` row.
  const tags = (name: "terminalType" | "unwire" | "algorithm" | "gnss", tags: string[], tagName = name) => ({
    id: ID + name,
    label: t(`query.${name}`),
    tags,
    tagId: `${ID}${tagName}-tag-`,
  });
  const { id, wireless, algorithms } = unpackAttributes(device);
  return [
    { id: `${ID}id`, label: "ID:", value: id },
    text("deviceId", "query.deviceId1", device.deviceId),
    text("terminalModel", "query.terminalModel", device.deviceModel),
    text("SIM", "query.SIM", device.simCard),
    text("hardware", "query.hardware", device.hwVersion),
    text("software", "query.software", device.sfVersion),
    text("MCU", "query.MCU", device.mcuVersion),
    tags("terminalType", flagTexts(device.deviceType, 6, 1)),
    tags("unwire", wireless),
    tags("algorithm", algorithms, "unwire"),
    tags("gnss", flagTexts(device.gnssModule, 4, 3)),
  ];
}
