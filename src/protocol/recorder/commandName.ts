/** The name that a text command or its reply begins with. Only by it can a reply be told to answer a question. */
export const commandName = (text: string) => text.split(/[,;]/, 1)[0] ?? "";
