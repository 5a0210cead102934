/** Browsers send a server the cookies of all programs at its address, here 127.0.0.1, and keep 180 of 4 KB. */
export const serverOptions = { maxHeaderSize: 2 ** 20 };
