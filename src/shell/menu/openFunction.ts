import { phone } from "../../phone/phone.ts";
import type { MenuEntry } from "../edition/routes.ts";

/** Opens a function's page in the web application that it belongs to. */
export function openFunction({ type, path }: MenuEntry): void {
  const host = type === "pageG" ? "/pagesG/views/webView/index" : "/pagesB/views/webView/index";
  phone.pages.navigateTo(`${host}?path=${path}`);
}
