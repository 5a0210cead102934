import { extractJsonData, getStrIncludeObj } from "../kit/replyJson.ts";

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
