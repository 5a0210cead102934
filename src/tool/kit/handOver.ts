import { useRoute } from "vue-router";
import { router } from "../router.ts";

/** Each value under its own key, as JSON, so that the page gets a copy with its types. */
export const handOverQuery = (values: object): Record<string, string> =>
  Object.fromEntries(
    Object.entries(values).flatMap(([key, value]) => (value === undefined ? [] : [[key, JSON.stringify(value)]])),
  );

/** Opens a second-level page with what its list has read, such as `{ item, index }`. */
export const handOver = (path: string, values: object) => router.push({ path, query: handOverQuery(values) });

/** What `handOver` gave the page. The route index opens every page with nothing, so each value may be missing. */
export function useHandOver<Values extends object>(): Partial<Values> {
  const entries = Object.entries(useRoute().query).map(([key, text]) => [key, parse(String(text))]);
  return Object.fromEntries(entries);
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}
