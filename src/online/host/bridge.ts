import { getActivePinia } from "pinia";
import type { OnlineMessage } from "../../protocol/host.ts";
import { insidePage } from "../../ui/phone.ts";
import { goToFirstPage } from "./history.ts";
import { useOnlineUserStore } from "./userStore.ts";

type Code = OnlineMessage["code"];
type BodyOf<C extends Code, M = OnlineMessage> = M extends { code: infer Codes; body?: infer Body }
  ? C extends Codes
    ? Body
    : never
  : never;

const CLOSE_DELAY = 300;

/** The one site that may hold this page in a frame, beside the shell. */
const embeddingOrigin = (): string => import.meta.env.VITE_EMBEDDING_ORIGIN ?? "";
const mode = () => (getActivePinia() ? useOnlineUserStore().appType : "");

export const isInApp = () => mode() === "app";

export const appBridge = {
  /** Also before the mode is known: then to the shell, if there is one. */
  sendMessage<C extends Code>(code: C, body: BodyOf<C>) {
    try {
      if (mode() !== "h5") insidePage.postMessage({ data: { code, body } });
      else window.parent.postMessage(JSON.parse(JSON.stringify({ code, body })), embeddingOrigin());
    } catch (failure) {
      console.warn(`Message ${code} was not sent`, failure);
    }
  },
};

/** Before the mode is known nothing is sent. */
export function postToApp<C extends Code>(code: C, body: BodyOf<C>) {
  if (["app", "h5"].includes(mode())) appBridge.sendMessage(code, body);
}

let closing: ReturnType<typeof setTimeout> | undefined;

/** Leaves the application. The host goes back a page for every request, so it gets one, also after a double tap. */
export function closeWebApp() {
  goToFirstPage();
  clearTimeout(closing);
  closing = setTimeout(() => appBridge.sendMessage(70013, {}), CLOSE_DELAY);
}

/** Hears the embedding page, and no other sender, until the returned function is called. */
export function onParentMessage(take: (message: object) => void) {
  const listener = ({ source, origin, data }: MessageEvent) => {
    if (source === window.parent && origin && origin === embeddingOrigin() && data) take(data);
  };
  window.addEventListener("message", listener);
  return () => window.removeEventListener("message", listener);
}
