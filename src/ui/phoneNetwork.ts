/** The phone's network, for a web application that the shell embeds. */
export { relayed as phoneNetwork } from "../phone/browser/network.ts";
