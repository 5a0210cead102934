export const NO_VERSION = "未知版本";

/** The version number in a package name: "app_5.11.2.apk" gives "5.11.2". */
export const extractVersion = (text: string): string => /[\p{L}_](\d+(?:\.\d+)+)/u.exec(text)?.[1] ?? NO_VERSION;

/** 1 when the first is greater, -1 when it is smaller, 0 when both are equal. */
export function compareVersion(first: string, second?: string): number {
  if (!second) return 1;
  const partsOf = (version: string) => version.split(".").map((part) => Number(part) || 0);
  const [one, other] = [partsOf(first), partsOf(second)];
  for (let index = 0; index < Math.max(one.length, other.length); index++) {
    const difference = (one[index] ?? 0) - (other[index] ?? 0);
    if (difference) return Math.sign(difference);
  }
  return 0;
}

/** Where the greatest version stands, -1 when there is none. */
export function filterMaxVersionIndex(versions: readonly string[]): number {
  let greatest = -1;
  for (const [index, version] of versions.entries()) {
    if (version !== NO_VERSION && compareVersion(version, versions[greatest]) === 1) greatest = index;
  }
  return greatest;
}
