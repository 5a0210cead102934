/** Writes the tables into the target, group by group and lists by position; the later text wins. */
export function mergeMessages<Merged extends object>(target: object, ...tables: [Merged, ...object[]]): Merged {
  for (const [key, value] of tables.flatMap((table) => Object.entries(table))) {
    const known = Reflect.get(target, key);
    Reflect.set(target, key, typeof value === "object" && known ? mergeMessages(known, value) : value);
  }
  return target as Merged;
}
