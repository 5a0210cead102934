/*
 * Puts the browser's phone together from its parts. Some are ready-made objects shared by the
 * whole module graph, others are created here for this phone.
 */
import type { Phone } from "../phone.ts";
import { openCompanion } from "./companionLink.ts";
import { device } from "./device.ts";
import { dialogs } from "./dialogs.ts";
import { createFiles } from "./files.ts";
import { createNetwork } from "./network.ts";
import { createPages, type PageTable } from "./pages.ts";
import { pictures } from "./pictures.ts";
import { createRawTcp } from "./rawTcp.ts";
import { store } from "./store.ts";
import { windows } from "./windows.ts";
import { createZanthe } from "./zanthe.ts";

/** The phone in a browser; the companion process is its device side. */
export function createBrowserPhone({ pages }: { pages: PageTable }): Phone {
  // Network, zanthe and rawTcp share this one link, so it has to exist before them. The files do
  // without it and use fetch.
  const link = openCompanion();
  return {
    pages: createPages(pages),
    dialogs,
    store,
    windows,
    device,
    pictures,
    files: createFiles(),
    network: createNetwork(link),
    zanthe: createZanthe(link),
    rawTcp: createRawTcp(link),
  };
}
