import type { Film } from './film';

/** A shared video is at most so wide, or so high where it lies on its side. */
const SHORTER_SIDE = 720;
/** In bits a second, with the sound: a minute stays below 16 MB, since every viewer pays for it. */
const MOST_BITS = 2_000_000;
/** The storage takes little more. */
const MOST_BYTES = 140 * 1_048_576;
/** Written in another way, the same picture may take more room. */
const ROOM = 1.5;
const EVEN = 2;

/** The size in which a video is shared. */
export function sizeFor(width: number, height: number) {
  const scale = Math.min(1, SHORTER_SIDE / Math.min(width, height));
  const even = (side: number) => EVEN * Math.round((side * scale) / EVEN);
  return { width: even(width), height: even(height) };
}

/** How much a second of it may take: what was small doesn't grow. */
export function bitsFor(bytes: number, seconds: number) {
  if (!(seconds > 0)) return MOST_BITS;
  return Math.round(Math.min(MOST_BITS, (8 * Math.min(ROOM * bytes, MOST_BYTES)) / seconds));
}

/** Nothing is won by making it anew. */
export const isSmall = ({ width, height, seconds }: Film, bytes: number) =>
  Math.min(width, height) <= SHORTER_SIDE && seconds > 0 && (8 * bytes) / seconds <= MOST_BITS;
