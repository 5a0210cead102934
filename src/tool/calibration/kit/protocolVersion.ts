/** Calibration by JSON (6) or by the older comma-separated commands (5), from the recorder's minor and patch number. */
export const getProtocolVersion = (minor: number, patch: number): 5 | 6 =>
  minor > 1 || (minor === 1 && patch >= 4) ? 6 : 5;

/** The same from the whole "$WEB3VERSION" reply, whose first number doesn't count. */
export function readProtocolVersion(reply: string) {
  const [, minor = "", patch = ""] = reply.split(".");
  return getProtocolVersion(Number.parseInt(minor, 10), Number.parseInt(patch.replace(";", ""), 10));
}
