import type { DevicesAttributeInfo } from "./gen/platform_pb.ts";

/** Stands among the algorithm's versions while the disk is sound. */
const NO_DISK_ERROR = "HDDERR:0";

const pieces = (versions: string) => versions.split("/").filter(Boolean);

/** What a recorder's attributes hold in a packed form. */
export function unpackAttributes({ devIdNum, wirelessVersion, adasVersion }: DevicesAttributeInfo) {
  const number = BigInt(devIdNum);
  return {
    id: number ? String(BigInt.asUintN(32, number)) : "",
    wireless: pieces(wirelessVersion),
    algorithms: pieces(adasVersion).filter((piece) => piece !== NO_DISK_ERROR),
  };
}

/** The key of a text for each of the first flags: from one list of the catalogue when it is set, else from the next. */
export const flagKeys = (flags: number[], count: number, whenSet: number) =>
  flags.slice(0, count).map((flag, place) => `carList.list${flag === 1 ? whenSet : whenSet + 1}_${place + 1}`);
