// No application imports this.

/**
 * The reply of each command out of several that were joined by "!". A command is known by its name anywhere in a
 * reply; the last one that holds it counts. The first place always has the first reply.
 */
export function encodeCmd(names: readonly string[], joined: string): string[] {
  const replies = joined.split("!").map((reply) => reply.split(";")[0] ?? "");
  return names.map((name, place) =>
    place === 0 ? (replies[0] ?? "") : (replies.findLast((reply) => reply.includes(name)) ?? ""),
  );
}
