import type { VideoInfo } from './videoParser';

/** Maximum width of a portrait video, or height of a landscape one. */
const MAX_SHORT_SIDE = 720;
/** Maximum bit rate including sound. It keeps a minute below 16 MB, since every viewer pays for the data. */
const MAX_BITRATE = 2_000_000;
/** Maximum size of a compressed video, slightly below the storage limit. */
const MAX_TARGET_BYTES = 140 * 1_048_576;
/** Factor by which a video may grow, because the same quality may need more bits in another codec. */
const REENCODING_MARGIN = 1.5;
const SIDE_MULTIPLE = 2;

/** Returns the dimensions for the compressed video, in even numbers because encoders require them. */
export function targetSizeOf(width: number, height: number) {
  const scale = Math.min(1, MAX_SHORT_SIDE / Math.min(width, height));
  const roundToMultiple = (side: number) => SIDE_MULTIPLE * Math.round((side * scale) / SIDE_MULTIPLE);
  return { width: roundToMultiple(width), height: roundToMultiple(height) };
}

/** Returns the bits per second for the encoder, so that small videos stay small. */
export function targetBitrateOf(bytes: number, seconds: number) {
  if (!(seconds > 0)) return MAX_BITRATE;
  return Math.round(
    Math.min(MAX_BITRATE, (8 * Math.min(REENCODING_MARGIN * bytes, MAX_TARGET_BYTES)) / seconds),
  );
}

/** Returns whether the video can be uploaded without compression. */
export const isWithinVideoLimits = ({ width, height, seconds }: VideoInfo, bytes: number) =>
  Math.min(width, height) <= MAX_SHORT_SIDE && seconds > 0 && (8 * bytes) / seconds <= MAX_BITRATE;
