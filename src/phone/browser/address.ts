import type { Query } from "../phone.ts";

/** Decodes once and leaves a "%" that encodes nothing as it stands. */
const decode = (value: string) =>
  value.replace(/(%[\da-f]{2})+/gi, (run) => {
    try {
      return decodeURIComponent(run);
    } catch {
      return run;
    }
  });

/** Splits a page's address by hand: its values may hold raw "#", "?", "=", "%" and blanks, which a URL would change. */
export function parseAddress(address: string): { path: string; query: Query } {
  const [path = "", ...query] = address.split("?");
  const pairs = query.join("?").split("&").filter(Boolean);
  return {
    path: path.replace(/^\//, ""),
    query: Object.fromEntries(
      pairs.map((pair) => {
        const [key = "", ...value] = pair.split("=");
        return [key, decode(value.join("="))];
      }),
    ),
  };
}
