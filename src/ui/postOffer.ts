/** The web applications speak to a media server as the phone's intercom does. */
export { postOffer } from "../phone/browser/postOffer.ts";
