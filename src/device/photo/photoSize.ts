import type { FileData } from '../files/readFile';

/** Maximum width and height of an uploaded photo in pixels. Screens never show photos larger than this. */
export const MAX_PHOTO_SIDE = 1600;
/** Compression quality, from 0 to 1. */
export const PHOTO_QUALITY = 0.85;

/** Smaller copies that are uploaded with each photo. `thumb` chooses one of the three sizes. */
export const PHOTO_COPIES = ['card', 'icon'] as const;
export const PHOTO_COPY_QUALITY = 0.7;
const CARD_COPY_WIDTH = 900;
/** Icons are displayed as squares, so this is the shorter side. */
const ICON_COPY_SIDE = 200;

/** Returns the scale factor for a copy, at most 1. */
export const photoCopyScaleOf = (copy: (typeof PHOTO_COPIES)[number], width: number, height: number) =>
  Math.min(1, copy === 'card' ? CARD_COPY_WIDTH / width : ICON_COPY_SIDE / Math.min(width, height));

export interface ProcessedPhoto extends FileData {
  copies?: Record<(typeof PHOTO_COPIES)[number], FileData>;
}

/** A region of a photo, in its own pixels. */
export interface CropRect {
  x: number;
  y: number;
  width: number;
  height: number;
}
