/** A CSS length; a bare number counts in pixels. */
export const cssLength = (length: string | number): string =>
  /vh|vw|%|px/.test(String(length)) ? String(length) : `${length}px`;
