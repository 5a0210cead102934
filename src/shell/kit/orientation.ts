import { phone } from "../../phone/phone.ts";

/** Turns the screen; other types leave it as it is. */
export function horizonOrPortrait({ type }: { type: string }): void {
  if (type === "horizon") phone.pages.lockOrientation("landscape-primary");
  if (type === "portrait") phone.pages.lockOrientation("portrait-primary");
}
