/** Whole points; never taller than what is given as the most. */
export const viewerHeight = (width: number, ratio: number, most = Number.POSITIVE_INFINITY) =>
  Math.min(Math.round(width / ratio), most);

/** The page that counts as shown at a scroll position given in pages: the one that is in view for the most part. */
export function pageAt(position: number, current: number, count: number) {
  const nearest = Math.min(count - 1, Math.max(0, Math.round(position)));
  return Math.abs(position - nearest) <= 0.4 ? nearest : current;
}
