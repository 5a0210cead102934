import { onScopeDispose } from "vue";
import { type Failure, phone } from "../../phone/phone.ts";
import { isRefused } from "../../protocol/platform/errorMessage.ts";
import { PrintLog } from "../storage/printLog.ts";
import { t } from "../texts.ts";
import { errorMsg } from "./errorTexts.ts";
import { tell } from "./outcome.ts";

interface Mask {
  title?: string;
  /** How long the mask stays at most, in ms. */
  timeout?: number;
  /** What the user is told when that time is up; with an empty text, nothing. */
  timedOut?: string;
}

/**
 * The phone has one mask, and whoever opened it last closes it. Anybody's ends with the last answer about a recorder's
 * functions, and when the login page opens.
 */
let watchdog: ReturnType<typeof setTimeout> | undefined;

export function closeMask() {
  clearTimeout(watchdog);
  watchdog = undefined;
  phone.dialogs.hideLoading();
}

/** Blocks the page until the returned function is called, which tells whether it still did, or the time is up. */
export function openMask({ title = t("query.loading"), timeout = 15_000, timedOut = t("errMsg.noData") }: Mask = {}) {
  const close = () => {
    const isOpen = watchdog === own;
    if (isOpen) closeMask();
    return isOpen;
  };
  const own = setTimeout(() => {
    close();
    if (timedOut) tell(timedOut);
  }, timeout);
  clearTimeout(watchdog);
  watchdog = own;
  phone.dialogs.showLoading({ title, mask: true });
  return close;
}

/**
 * Gives `masked`, which reads from a service under the mask. A reply is handed on even after the mask's time. A call
 * that fails gives undefined and tells the user. The mask ends with the view.
 */
export function useMasked() {
  let closeNewest = () => {};
  onScopeDispose(() => closeNewest());

  return async function masked<Reply>(request: Promise<Reply>, mask?: Mask): Promise<Reply | undefined> {
    const close = openMask(mask);
    closeNewest = close;
    try {
      const reply = await request;
      close();
      return reply;
    } catch (failure) {
      PrintLog.warn("A service failed", failure);
      if (close()) tell(t("errMsg.noData"));
    }
  };
}

/**
 * Gives `send`, for what changes something on the platform. It ends with the mask, so that a lost answer keeps nobody
 * from another try; but then the platform may have taken the change, and the user is told so. `take` hears the reply
 * whenever it comes, also after the view has gone: unheard, a success would be tried again.
 */
export function useSending() {
  let closeNewest = () => {};
  onScopeDispose(() => closeNewest());

  return function send<Reply>(
    request: Promise<Reply>,
    take: (reply: Reply) => unknown,
    { title, timeout = 15_000 }: Mask = {},
  ): Promise<void> {
    const close = openMask({ title, timeout, timedOut: "" });
    closeNewest = close;
    return new Promise((resolve) => {
      let isWaiting = true;
      function end() {
        clearTimeout(timer);
        close();
        isWaiting = false;
        resolve();
      }
      function giveUp(failure: Partial<Failure> & { status?: number } = {}) {
        const { isUnsent, status } = failure;
        PrintLog.warn("A service failed", failure);
        const text = isRefused(status) ? errorMsg(status) : t(isUnsent ? "errMsg.err4" : "errMsg.unanswered");
        if (isWaiting) tell(text, "none", 4000);
        end();
      }
      const timer = setTimeout(giveUp, timeout);
      request.then((reply) => {
        // The services with JSON give a failure as their reply.
        if ((reply as Partial<Failure>).errMsg) return giveUp(reply as Partial<Failure>);
        end();
        take(reply);
      }, giveUp);
    });
  };
}
