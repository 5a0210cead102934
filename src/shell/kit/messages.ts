import { type Dialogs, type HttpReply, phone } from "../../phone/phone.ts";
import { errorMsg } from "./errorTexts.ts";
import { closeMask, openMask } from "./masked.ts";
import { tell } from "./outcome.ts";

type Options = Partial<Parameters<Dialogs["toast"]>[0]>;

export function uniformMsg(kind: "loading" | "toast" | "hideLoading" = "toast", options: Options = {}): void {
  if (kind === "loading") phone.dialogs.showLoading({ title: "", ...options });
  if (kind === "toast") phone.dialogs.toast({ title: "", ...options });
  if (kind === "hideLoading") phone.dialogs.hideLoading();
}

/** No application imports this. */
export const uniformShowToast = (title: string, duration: number) => tell(title, "none", duration);

/** "open" blocks the page under an overlay that ends by itself; any other action ends it now. */
export function openLoading(action: string, seconds = 15): void {
  if (action === "open") openMask({ title: "", timeout: seconds * 1000, timedOut: "" });
  else closeMask();
}

/** Hands the data of a successful JSON reply on, and shows the user what a failed one means. */
export function handleRequestResult(
  reply: Partial<Pick<HttpReply, "statusCode" | "data">>,
  callback: (data: unknown, extra: object) => void,
  extra = {},
): void {
  const body = reply.data as { code?: number; data?: unknown } | null;
  if (reply.statusCode === 200 && body?.code === 200) callback(body.data, extra);
  else tell(errorMsg(reply.statusCode === 200 ? body?.code : 997));
}
