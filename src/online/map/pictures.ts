/*
 * Collects the map's pictures: two drawings of its own, and the state icons, which are the vehicle
 * tree's under other names.
 */
import { carSelectIcons } from "../../ui/tree/pictures.ts";

// These two point north; their users turn them.
export { default as directionArrow } from "./pictures/arrow.svg";
export { default as carMarkerImage } from "./pictures/vehicle.svg";

export const carStateIcons = {
  offlineIcon: carSelectIcons.caroffline,
  lowPowerIcon: carSelectIcons.digongh,
  alarmIcon: carSelectIcons.alarm,
  unlocatedIcon: carSelectIcons.not_loc,
  onlineIcon: carSelectIcons.caronline,
};
