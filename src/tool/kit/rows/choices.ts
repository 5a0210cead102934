/** One entry of a choice: what the recorder stores, and what the user reads. */
export interface Choice {
  value: string;
  text: string;
}

/** A list of texts as choices: each stands for its position, or for the value at that position. */
export const choices = (texts: readonly string[], values?: readonly (string | number)[]): Choice[] =>
  texts.map((text, position) => ({ value: String(values?.[position] ?? position), text: text.trim() }));

/** The text of a code; a code without one has no text. */
export const textOf = (options: readonly Choice[], value: string | undefined) =>
  options.find((option) => option.value === value)?.text ?? "";
