export const pad = (value: number | string, width: number) => String(value).padStart(width, "0");

export const isDigits = (text: string) => /^\d+$/.test(text);

/** Cuts a number text behind its point: with a count of 2, "12.345" gives "12.3". */
export function keepDecimal(text: string, count: number): string {
  const point = text.indexOf(".");
  return point < 0 ? text : text.slice(0, point + count);
}

/** What is left of typed text as a number. Many keypads have a comma where the recorder wants a point. */
export function decimalText(typed: string, isSigned: boolean): string {
  const [whole = "", ...fraction] = typed.replace(/[^\d.,]/g, "").split(/[.,]/);
  const sign = isSigned && typed.trimStart().startsWith("-") ? "-" : "";
  return sign + whole + (fraction.length > 0 ? `.${fraction.join("")}` : "");
}

/** Rounds off the noise of binary fractions: 100.99999999999994 is 101. */
export const tidy = (value: number) => Number(value.toFixed(6));
