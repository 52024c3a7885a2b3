import type { VideoInfo } from './videoParser';

/** A shared video is at most so wide, or so high where it lies on its side. */
const MAX_SHORT_SIDE = 720;
/** In bits a second, with the sound: a minute stays below 16 MB, since every viewer pays for it. */
const MAX_BITRATE = 2_000_000;
/** The storage takes little more. */
const MAX_TARGET_BYTES = 140 * 1_048_576;
/** Written in another way, the same picture may take more room. */
const REENCODING_MARGIN = 1.5;
const SIDE_MULTIPLE = 2;

/** The size in which a video is shared. */
export function targetSizeOf(width: number, height: number) {
  const scale = Math.min(1, MAX_SHORT_SIDE / Math.min(width, height));
  const even = (side: number) => SIDE_MULTIPLE * Math.round((side * scale) / SIDE_MULTIPLE);
  return { width: even(width), height: even(height) };
}

/** How much a second of it may take: what was small doesn't grow. */
export function targetBitrateOf(bytes: number, seconds: number) {
  if (!(seconds > 0)) return MAX_BITRATE;
  return Math.round(
    Math.min(MAX_BITRATE, (8 * Math.min(REENCODING_MARGIN * bytes, MAX_TARGET_BYTES)) / seconds),
  );
}

/** Nothing is won by making it anew. */
export const isWithinLimits = ({ width, height, seconds }: VideoInfo, bytes: number) =>
  Math.min(width, height) <= MAX_SHORT_SIDE && seconds > 0 && (8 * bytes) / seconds <= MAX_BITRATE;
