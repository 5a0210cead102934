import { withNumber } from "../../ui/catalogue.ts";
import { isDigits } from "../kit/numbers.ts";
import { list, t } from "../texts.ts";

/** Each field of the "$NETSTATE" reply is a key, "*" and a value. The first nine have a fixed place. */
const fixedCount = 9;

export interface StateRow {
  title: string;
  value: string;
  /** The video server keeps its place in the list, unseen. */
  isHidden?: boolean;
}

/** What is no plain code has no text; a fixed field shows the last text for codes beyond its list. */
function stateText(position: number, code: string): string {
  const texts = list(`newWork.columns[${position}]`);
  if (!isDigits(code)) return "";
  return texts[Number(code)] ?? (position < fixedCount ? (texts.at(-1) ?? "") : "");
}

/** The recorder's network state as the rows to show. */
export function networkRows(fields: string[]): StateRow[] {
  const rows: StateRow[] = [];
  let server = 0;
  for (const [position, field] of fields.entries()) {
    const [key = "", value = ""] = field.split("*");
    if (position < fixedCount) {
      const title = t(`newWork.titleColumn[${position}]`);
      rows.push({ title, value: stateText(position, value), isHidden: key.includes("VIDEO") });
    } else if (key.includes("SATELLITENUM")) {
      // As the last field the count stands beside the positioning state that it explains.
      const at = position === fields.length - 1 ? 1 : rows.length;
      rows.splice(at, 0, { title: t(`newWork.titleColumn[${fixedCount}]`), value });
    } else {
      server++;
      rows.push({ title: withNumber(t("newWork.serverName"), server), value: stateText(fixedCount, value) });
    }
  }
  return rows;
}

/** The state codes of the platform servers, in the order of the servers. */
export const serverStates = (fields: string[]): string[] =>
  fields.filter((field) => field.includes("JTSVR")).map((field) => field.split("*")[1] ?? "");
