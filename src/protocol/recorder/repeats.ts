/**
 * In reply to "$ALGPARAMGET,BSD1" some recorders leave out the command's own name, and old ones answer "$AUDIOSETV3" by
 * its former name.
 */
export const inFull = (reply: string) =>
  reply.replace(/^\$(?=(ADAS|BSD\d),)/, "$ALGPARAMGET,").replace(/^\$AUDIOSET(?=[,;])/, "$AUDIOSETV3");

/** These replies begin with a switch, which would pass for the number of another sensor. */
const beginsWithSwitch = /TEMPERAGET,/;

/** Whether the reply begins with all fields of the question, and has the names of its JSON. */
export function repeats(reply: string, question: string) {
  const [fields = "", json = ""] = question.split(/,(?=\{)/);
  const names = json.match(/"\w+"/g) ?? [];
  return (
    fields.includes(",") &&
    !beginsWithSwitch.test(fields) &&
    reply.replace(";", ",").startsWith(`${fields},`) &&
    names.every((name) => reply.includes(name))
  );
}
