/** The bytes of a file that was imported with "?inline", which gives a Base64 data address. */
export const readInline = (address: string) => Buffer.from(address.slice(address.indexOf(",") + 1), "base64");
