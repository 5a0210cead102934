export type OptionId = number | string;

export interface OptionItem<Id = OptionId> {
  label: string;
  id: Id;
}

/** A number and a text are the same id when the text reads as that number. */
export const isSameId = (a?: OptionId, b?: OptionId) => (typeof a === typeof b ? a === b : Number(a) === Number(b));
