/** What the embedded web applications use of the phone: their shell, and its talk with a media server. */
export { insidePage, installFileWatch, startAddress } from "../phone/browser/insidePage.ts";
export { postOffer } from "../phone/browser/postOffer.ts";
