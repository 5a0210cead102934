/** The shell, seen from a web application that it embeds. */
export { insidePage } from "../phone/browser/insidePage.ts";
