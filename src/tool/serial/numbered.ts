/** Where the port, tank, channel or tyre of a number stands in its list: under that number, else at that place. */
export function positionOf(numbers: readonly (string | undefined)[], wanted: string): number {
  const position = numbers.lastIndexOf(wanted);
  return position >= 0 ? position : Number(wanted) - 1;
}
