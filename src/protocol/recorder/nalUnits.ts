/** The places behind the start codes of an Annex-B stream. A start code of four bytes ends in one of three. */
export function* unitStarts(stream: Uint8Array): Generator<number> {
  for (let one = stream.indexOf(1, 2); one >= 0; one = stream.indexOf(1, one + 1))
    if (stream[one - 1] === 0 && stream[one - 2] === 0) yield one + 1;
}

export const unitType = ([head = 0]: Uint8Array, isH265: boolean) => (isH265 ? (head >> 1) & 0x3f : head & 0x1f);

/** Whether a decoder can start with a picture of this unit type. */
export const isStartType = (type: number, isH265: boolean) => (isH265 ? type >= 16 && type <= 21 : type === 5);

/** What a unit is to its picture: a slice of it, the first one, and one of a picture that a decoder can start with. */
export function readUnit(unit: Uint8Array, isH265: boolean) {
  const type = unitType(unit, isH265);
  const isSlice = isH265 ? type < 32 : type >= 1 && type <= 5;
  return { isSlice, isFirst: (unit[isH265 ? 2 : 1] ?? 0) >= 0x80, isEntry: isStartType(type, isH265) };
}
