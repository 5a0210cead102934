import { phone } from "../../phone/phone.ts";
import { type ShellText, t, tOr } from "../texts.ts";

export const NOT_LOGGED_IN = 10002;

/** Shows a toast, for so many ms. */
export function tell(title: string, icon: "none" | "success" | "error" = "none", duration = 2000): void {
  phone.dialogs.toast({ title, icon, duration });
}

/** What an error code of the installation service means, in the user's language. */
export const refusalText = (code: number) => tOr(`refusal.${code}` as ShellText, t("refusal.unknown", { code }));

/** Tells that an operation of the installation service was done, or why it wasn't. Gives true when it was. */
export function tellOutcome(reply: { success?: boolean; code?: number } | undefined, done: string): boolean {
  if (reply?.success) tell(done, "success");
  else if (reply) tell(reply.code ? refusalText(reply.code) : t("errMsg.err2"));
  return Boolean(reply?.success);
}

/** Takes the values of a form, each under the text that asks for it, and gives the text of the first empty one. */
export function firstEmpty(fields: Partial<Record<ShellText, unknown>>): string | undefined {
  const [key] = Object.entries(fields).find(([, value]) => !value) ?? [];
  return key && t(key as ShellText);
}
