import type { FileData } from '../files/readFile';

/** The longest side of an uploaded photo: more than any screen shows of it. */
export const MAX_PHOTO_SIDE = 1600;
/** How much of it compression keeps, from 0 to 1. */
export const PHOTO_QUALITY = 0.85;

/** Smaller copies are stored beside each photo; `thumb` picks one of the three. */
export const PHOTO_COPIES = ['card', 'icon'] as const;
export const PHOTO_COPY_QUALITY = 0.7;
const CARD_COPY_WIDTH = 900;
/** Icons are shown as squares, so their shortest side counts. */
const ICON_COPY_SIDE = 200;

/** By how much a photo shrinks for a copy; 1 if it is small enough. */
export const copyScaleOf = (copy: (typeof PHOTO_COPIES)[number], width: number, height: number) =>
  Math.min(1, copy === 'card' ? CARD_COPY_WIDTH / width : ICON_COPY_SIDE / Math.min(width, height));

export interface ProcessedPhoto extends FileData {
  copies?: Record<(typeof PHOTO_COPIES)[number], FileData>;
}

/** What is cut out of a photo, in its own points. */
export interface CropRect {
  x: number;
  y: number;
  width: number;
  height: number;
}
