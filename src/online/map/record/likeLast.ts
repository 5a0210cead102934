import { currentCatalogue } from "../../texts/catalogue.ts";

/**
 * Gives the former result when it is called with the same values again. Most records of a track say what the one
 * before them said, and tens of thousands of equal texts would keep the garbage collector busy for a second.
 * Lists count as the same by their identity, so neither they nor a result may be changed afterwards.
 */
export function likeLast<Values extends unknown[], Result>(format: (...values: Values) => Result) {
  let last: { values: Values; language: object; result: Result } | undefined;
  return (...values: Values): Result => {
    const language = currentCatalogue();
    if (last?.language !== language || !areSame(last.values, values)) {
      last = { values, language, result: format(...values) };
    }
    return last.result;
  };
}

const areSame = (one: unknown[], other: unknown[]) =>
  one.length === other.length && one.every((value, index) => value === other[index]);
