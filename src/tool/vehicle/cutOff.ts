import type { ControlCommand } from "../../protocol/host.ts";
import { passwordDigest } from "../../protocol/platform/digest.ts";

export type Circuit = "fuel" | "power";

/** The platform's command for each state of a circuit: 0 on, 1 cut. */
const commands: Record<Circuit, Record<string, number>> = { fuel: { 0: 2, 1: 1 }, power: { 0: 4, 1: 3 } };

/** Null for a state that is neither: nobody has asked for a cut then. */
export function controlRequest(
  circuit: Circuit,
  state: string,
  userName: string,
  typed: string,
): ControlCommand | null {
  if (!Object.hasOwn(commands[circuit], state)) return null;
  return { userName, password: passwordDigest(typed.trim()), command: Number(commands[circuit][state]) };
}
