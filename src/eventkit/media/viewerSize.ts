/** Whole points; never taller than the given multiple of the width. */
export function viewerHeight(width: number, ratio: number, maxHeightRatio?: number) {
  const height = Math.round(width / ratio);
  return maxHeightRatio ? Math.min(height, Math.round(width * maxHeightRatio)) : height;
}

/** The page that counts as shown at a scroll position given in pages: the one that is in view for the most part. */
export function pageAt(position: number, current: number, count: number) {
  const nearest = Math.min(count - 1, Math.max(0, Math.round(position)));
  return Math.abs(position - nearest) <= 0.4 ? nearest : current;
}
