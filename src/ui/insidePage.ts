/** The shell, seen from a web application that it embeds. */
export { insidePage, startAddress } from "../phone/browser/insidePage.ts";
