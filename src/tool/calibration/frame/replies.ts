import { extractJsonData, getStrIncludeObj } from "../kit/replyJson.ts";

/** Whether a "$SYSTEMINFO" reply lists this AI function as running; undefined when it has no such list. */
export const isRunning = (fields: string[], name: string) => fields.at(-2)?.split("*")[1]?.includes(name);

/** One slot of an "$AIINFO" reply, its camera counted from 0; undefined when it is missing or names no camera. */
export function readSlot(fields: string[], place: number): { enabled: boolean; channel: number } | undefined {
  const [enable, channel = Number.NaN] = (fields[place] ?? "").split("*").map((part) => Number.parseInt(part, 10));
  return channel >= 0 ? { enabled: enable !== 0, channel } : undefined;
}

/** The JSON object of a reply, from its first to its last brace; undefined when there is none or it is broken. */
export function readJson(text: string): Record<string, unknown> | undefined {
  try {
    return JSON.parse(extractJsonData(text) ?? "");
  } catch {
    return undefined;
  }
}

/** The same up to the first closing brace, for an object that holds no other. */
export function readFlatJson(text: string): Record<string, unknown> | undefined {
  try {
    return getStrIncludeObj(text)[0];
  } catch {
    return undefined;
  }
}
