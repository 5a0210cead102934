/**
 * Sorts a copy; an even count gives the upper middle value, an empty list NaN.
 */
export const median = (values: number[]) => Number(values.toSorted((one, other) => one - other)[values.length >> 1]);
