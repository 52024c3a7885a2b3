import { ROW_GAP } from '../../theme';

/** From here on the hero has room beside it. */
const WIDE = 720;
const SIDE = 318 + 20;
const TILE = { width: 158, height: 210 };
const HERO_HEIGHT = 200;

export interface Sizes {
  width: number;
  isWide: boolean;
  /** Of a tile's picture; its text stands below. */
  tile: { width: number; height: number };
  hero: { width: number; height: number };
}

/** All sizes follow the column that the page stands in. */
export function sizesIn(width: number): Sizes {
  const isWide = width >= WIDE;
  const half = (width - ROW_GAP) / 2;
  const inRow = Math.floor((width + ROW_GAP) / (TILE.width + ROW_GAP));
  const tile = isWide
    ? { width: Math.floor((width - (inRow - 1) * ROW_GAP) / inRow), height: TILE.height }
    : { width: Math.min(TILE.width, half), height: Math.min(TILE.height, Math.round(1.33 * half)) };
  return { width, isWide, tile, hero: { width: isWide ? width - SIDE : width, height: HERO_HEIGHT } };
}
