import alarmIcon from "./pictures/alarm.svg";
import lowPowerIcon from "./pictures/low-power.svg";
import offlineIcon from "./pictures/offline.svg";
import onlineIcon from "./pictures/online.svg";
import unlocatedIcon from "./pictures/unlocated.svg";

// These two point north; their users turn them.
export { default as directionArrow } from "./pictures/arrow.svg";
export { default as carMarkerImage } from "./pictures/vehicle.svg";

export const carStateIcons = { offlineIcon, lowPowerIcon, alarmIcon, unlocatedIcon, onlineIcon };
