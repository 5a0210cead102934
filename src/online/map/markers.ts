import { type DivIconOptions, divIcon, type ZoomPanOptions } from "leaflet";

export const CLOSEST_ZOOM = 18;

/** A view that follows a vehicle goes there at once, as the next step may come before a glide has ended. */
export const AT_ONCE: ZoomPanOptions = { animate: false };

/** A marker's icon with a picture that points north, turned clockwise about its centre. */
export function turnedIcon(image: string, degrees: number, options: DivIconOptions) {
  const picture = Object.assign(document.createElement("img"), { src: image, alt: "", className: "turned" });
  const turn = (to: number) => picture.style.setProperty("rotate", `${to}deg`);
  turn(degrees);
  return { icon: divIcon({ ...options, html: picture, className: "" }), picture, turn };
}
