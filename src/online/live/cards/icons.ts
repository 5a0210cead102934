/*
 * Builds the cards' icons once, when the module loads: `lineIcon` gets SVG path data, written here
 * or, for the location, taken from the shared `imgList`, so the cards share the same results.
 */
import { imgList, lineIcon } from "../../player/imgList.ts";

export const icons = {
  device: lineIcon("M3 8h18v9H3zM7 12.5h5M17 12.5h.1M6 17v2M18 17v2"),
  driver: lineIcon("M8 8a4 4 0 1 0 8 0a4 4 0 1 0-8 0M4 21c0-4 3.5-6 8-6s8 2 8 6"),
  status: lineIcon("M3 12h4l3-7 4 14 3-7h4"),
  location: lineIcon(imgList.btnCarStatus),
  bell: lineIcon("M5 17l1.5-2v-5a5.5 5.5 0 0 1 11 0v5l1.5 2zM10 20.5h4"),
  acc: lineIcon("M12 3v9M7 6.5a8 8 0 1 0 10 0"),
  gps: lineIcon("M6 12a6 6 0 1 0 12 0a6 6 0 1 0-12 0M12 2v4M12 18v4M2 12h4M18 12h4M12 12h.1"),
  net: lineIcon("M5 20v-4M10 20v-8M15 20V8M20 20V4"),
  record: lineIcon("M3 7h12v10H3zM15 11l6-3v8l-6-3"),
};
