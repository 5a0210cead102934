import { type MenuEntry, type MenuGroup, router } from "../edition/routes.ts";
import { withEntries } from "./menus.ts";

// Keyboards put a blank after a word that the user picked.
const plain = (text: string) => text.normalize("NFC").toLowerCase().trim();

/** The entries whose title contains the text. */
export function findMatchingObject(text: string, groups: readonly MenuGroup[]): MenuEntry[] {
  return groups.flatMap((group) => group.children).filter((entry) => plain(entry.title).includes(plain(text)));
}

/** The entries of the groups whose function is in the list. */
export function filterRouter(groups: readonly MenuGroup[], functions: readonly { funcId: string }[]): MenuGroup[] {
  const ids = new Set(functions.map((entry) => entry.funcId));
  return withEntries(groups, (entry) => ids.has(entry.funcId));
}

/** The offered functions whose name contains the text. */
export function searchFunctions(text: string, offered: readonly MenuGroup[]): MenuGroup[] {
  return filterRouter(offered, findMatchingObject(text, router));
}
