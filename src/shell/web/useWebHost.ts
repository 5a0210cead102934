import { ref, useTemplateRef, watch } from "vue";
import { type Json, phone, type WebView } from "../../phone/phone.ts";
import type { Call } from "../../protocol/host.ts";
import { maskedAddress } from "../../protocol/startQuery.ts";
import { PrintLog } from "../storage/printLog.ts";
import { routeOf } from "./startAddress.ts";

/** By message code. Only a snapshot comes in a list with others that count. */
export type MessageHandlers<Message extends { code: number }> = {
  [M in Message as M["code"]]: (message: M, posted: Message[]) => void;
};

interface Page {
  /** The application's address for a menu entry's path. */
  address(path: string): string;
  /** What the address needs and what may still be on its way. */
  toCome?(): Promise<void> | undefined;
  /** Gets the route with which the application was opened. */
  unload(route: string): void;
  backPress?(): boolean;
}

/** A page of the shell that holds a web application, in a `<WebFrame ref="view">`. */
export function useWebHost({ address, toCome, unload, backPress }: Page) {
  const view = useTemplateRef<WebView>("view");
  const src = ref("");
  let route = "";

  phone.pages.onPage({
    async load({ path = "" }) {
      route = routeOf(path);
      const missing = toCome?.();
      if (missing) await missing;
      src.value = address(path);
      PrintLog.log("url", maskedAddress(src.value));
    },
    unload: () => unload(route),
    backPress,
  });

  const call: Call = (name, ...args) => view.value?.call(name, ...(args as Json[]));

  /** Answers the application's messages; `first` runs before each. */
  function serve<Message extends { code: number }>(table: MessageHandlers<Message>, first = () => {}) {
    watch(view, (page) =>
      page?.onMessage((messages) => {
        const posted = messages as Message[];
        const [message] = posted;
        first();
        try {
          const handle = table[message?.code as Message["code"]] as (message?: Message, posted?: Message[]) => void;
          handle(message, posted);
        } catch (error) {
          PrintLog.error("没有找到需要执行的函数", error);
        }
      }),
    );
  }

  /** Runs whenever the application has loaded, at once if it has already. */
  const onLoaded = (run: () => void) => view.value?.onLoaded(run);

  return { src, call, serve, onLoaded };
}
