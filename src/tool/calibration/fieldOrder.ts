/** Exchanges two entries of a list in place, counted from 1. */
export function arrIndexExchange<T>(list: T[], x: number, y: number): T[] {
  [list[x - 1], list[y - 1]] = [list[y - 1] as T, list[x - 1] as T];
  return list;
}
