/** The text from the first "{" through the last "}". */
export const extractJsonData = (text: string) => /\{.*\}/s.exec(text)?.[0];

/** The flat records in a text. Throws when there is none, or one is no JSON. */
export function getStrIncludeObj(text: string): Record<string, unknown>[] {
  const runs = text.match(/\{[^}]*\}/g);
  if (!runs) throw new SyntaxError("The text holds no record");
  return runs.map((run) => JSON.parse(run));
}
