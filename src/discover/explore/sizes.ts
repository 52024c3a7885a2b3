import { ROW_GAP } from '../../theme';

/** From here on the hero has room beside it. */
const WIDE = 720;
const SIDE = 318 + 20;

export interface Sizes {
  width: number;
  isWide: boolean;
  tile: { width: number; height: number };
  hero: { width: number; height: number };
}

/** All sizes follow the column that the page stands in. */
export function sizesIn(width: number): Sizes {
  const isWide = width >= WIDE;
  const half = (width - ROW_GAP) / 2;
  const inRow = Math.floor((width + ROW_GAP) / (150 + ROW_GAP));
  const tile = isWide
    ? { width: Math.floor((width - (inRow - 1) * ROW_GAP) / inRow), height: 210 }
    : { width: Math.min(165, half), height: Math.min(210, Math.round(1.27 * half)) };
  const hero = isWide ? width - SIDE : width;
  return {
    width,
    isWide,
    tile,
    hero: { width: hero, height: Math.round(Math.min(320, Math.max(240, 0.75 * hero))) },
  };
}
