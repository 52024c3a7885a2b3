import type { FileData } from '../files/readFile';

/** The longest side of an uploaded photo: more than any screen shows of it. */
export const LONGEST_SIDE = 1600;
/** How much of it compression keeps, from 0 to 1. */
export const QUALITY = 0.85;

/** Smaller copies are stored beside each photo; `thumb` picks one of the three. */
export const COPIES = ['card', 'icon'] as const;
export const COPY_QUALITY = 0.7;
const CARD_WIDTH = 900;
/** Icons are shown as squares, so their shortest side counts. */
const ICON_SIDE = 200;

/** By how much a photo shrinks for a copy; 1 if it is small enough. */
export const copyScale = (copy: (typeof COPIES)[number], width: number, height: number) =>
  Math.min(1, copy === 'card' ? CARD_WIDTH / width : ICON_SIDE / Math.min(width, height));

export interface DrawnPhoto extends FileData {
  copies?: Record<(typeof COPIES)[number], FileData>;
}

/** What is cut out of a photo, in its own points. */
export interface PhotoPart {
  x: number;
  y: number;
  width: number;
  height: number;
}
