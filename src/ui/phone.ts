/** What the embedded web applications use of the phone: their shell, its network, and its talk with a media server. */
export { insidePage, installFileWatch, startAddress } from "../phone/browser/insidePage.ts";
export { relayed as phoneNetwork } from "../phone/browser/network.ts";
export { postOffer } from "../phone/browser/postOffer.ts";
