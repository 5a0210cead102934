import type { ControlCommand } from "../../protocol/host.ts";
import { passwordDigest } from "../../protocol/platform/digest.ts";
import { t } from "../texts.ts";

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

/** The text of a result code of the platform, where it has one. */
export const getErrMsg = (code?: number) => (code === 1004 ? t("errMsg.1004") : undefined);
