/**
 * The recorder's firmware version in the form in which the pages compare it: "$WEB3VERSION,TVK3.1.4" gives "31.04".
 * A text without three numbers gives the empty text, which meets no gate.
 */
export function getVersion(text: string): string {
  const [major, minor, patch] = text.replaceAll("TVK", "").replaceAll("$WEB3VERSION,", "").split(".");
  return patch === undefined ? "" : `${major}${minor}.${patch.length === 1 ? `0${patch}` : patch}`;
}
