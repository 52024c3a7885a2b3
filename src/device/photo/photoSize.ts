/** The longest side of an uploaded photo: more than any screen shows of it. */
export const LONGEST_SIDE = 1600;
/** How much of it compression keeps, from 0 to 1. */
export const QUALITY = 0.85;

/** What is cut out of a photo, in its own points. */
export interface PhotoPart {
  x: number;
  y: number;
  width: number;
  height: number;
}
