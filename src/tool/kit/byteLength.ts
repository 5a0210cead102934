const encoder = new TextEncoder();

/** The length of a text in UTF-8. */
export const getByteLength = (text: string) => encoder.encode(text).length;
