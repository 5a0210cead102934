/** Whether a setting's fields are exactly so many whole numbers. */
export const areWholeNumbers = (fields: string[], count: number) =>
  fields.length === count && fields.every((field) => /^-?\d+$/.test(field));
