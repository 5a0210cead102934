/** Exchanges two entries of a list in place; the positions count from 1. */
export function arrIndexExchange<Item>(list: Item[], x: number, y: number): Item[] {
  [list[x - 1], list[y - 1]] = [list[y - 1] as Item, list[x - 1] as Item];
  return list;
}
