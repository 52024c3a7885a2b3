import { ROW_GAP } from '../../theme';

/** From this width, another column fits next to the hero card. */
const MIN_WIDE_WIDTH = 720;
const SIDE_COLUMN_WIDTH = 318 + 20;
const TILE_SIZE = { width: 158, height: 210 };
const HERO_HEIGHT = 200;

export interface ExploreSizes {
  width: number;
  isWide: boolean;
  /** Size of the picture; the text is below it. */
  tile: { width: number; height: number };
  hero: { width: number; height: number };
}

/** Returns all sizes for the width of the page's column. */
export function exploreSizesOf(width: number): ExploreSizes {
  const isWide = width >= MIN_WIDE_WIDTH;
  const halfWidth = (width - ROW_GAP) / 2;
  const tilesPerRow = Math.floor((width + ROW_GAP) / (TILE_SIZE.width + ROW_GAP));
  const tile = isWide
    ? { width: Math.floor((width - (tilesPerRow - 1) * ROW_GAP) / tilesPerRow), height: TILE_SIZE.height }
    : {
        width: Math.min(TILE_SIZE.width, halfWidth),
        height: Math.min(TILE_SIZE.height, Math.round(1.33 * halfWidth)),
      };
  return {
    width,
    isWide,
    tile,
    hero: { width: isWide ? width - SIDE_COLUMN_WIDTH : width, height: HERO_HEIGHT },
  };
}
