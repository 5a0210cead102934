import { showToast } from "vant";
import { postAN } from "../host/postAN.ts";
import { t } from "../texts.ts";
import { parseCommand } from "./command.ts";

/** Whether a recorder with these function ids has all that a page needs. No application imports this. */
export const isSupport = (ids: readonly string[], needed: readonly string[]) => needed.every((id) => ids.includes(id));

/** Asks the recorder for its function ids; `isSupportFunction` reads the reply. No application imports this. */
export const getSupportFunction = () => postAN.ANSend("$SUPPORTFUNCTION");

/**
 * Runs the action when the recorder's function list holds all needed ids, else says that it can't.
 * No application imports this.
 */
export function isSupportFunction(needed: readonly string[], reply: string, action: () => void) {
  if (!reply.includes("$SUPPORTFUNCTION")) return;
  if (isSupport(parseCommand(reply).fields, needed)) action();
  else showToast(t("common.notSupport"));
}

/** The function ids that the host passed at the start; none when it passed none. */
export const getProjectId = () => postAN.ANFuncList();
