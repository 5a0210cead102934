import { readInline } from "./inline.ts";
import camera1 from "./pictures/camera1.jpg?inline";
import camera2 from "./pictures/camera2.jpg?inline";
import camera3 from "./pictures/camera3.jpg?inline";
import camera4 from "./pictures/camera4.jpg?inline";

/** A JPEG file for each camera. */
export const snapshots = [camera1, camera2, camera3, camera4].map(readInline);
