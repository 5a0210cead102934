import { openCompanion } from "../phone/browser/companionLink.ts";
import { relayed } from "../phone/browser/network.ts";

/** The phone's network for an embedded web application, which has a link of its own. */
export const phoneNetwork = relayed(openCompanion());
