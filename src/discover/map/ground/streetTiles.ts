import { useState } from 'react';
import { MAP_TILES_URL } from '../../../core/settings/settings';
import { useWhenOnline } from '../../../device/network/useWhenOnline';

/** Source of vector tiles in the OpenMapTiles schema, with its attribution. */
export interface StreetTiles {
  tiles: string[];
  maxzoom: number;
  credit: string;
}

const TILES_TIMEOUT_MS = 5000;

let cachedTiles: StreetTiles | null = null;

function read(tileJson: any): StreetTiles | null {
  const tiles = Array.isArray(tileJson?.tiles)
    ? tileJson.tiles.filter((tile: unknown) => /^https?:\/\/\S+\{z\}/.test(String(tile)))
    : [];
  const credit = String(tileJson?.attribution ?? '')
    .replace(/<[^>]*>/g, ' ')
    .replace(/&copy;/g, '©')
    .replace(/\s+/g, ' ')
    .trim();
  return tiles.length ? { tiles, maxzoom: Number(tileJson.maxzoom) || 14, credit } : null;
}

async function fetchStreetTiles() {
  if (cachedTiles || !MAP_TILES_URL) return cachedTiles;
  const timeoutController = new AbortController();
  const timer = setTimeout(() => timeoutController.abort(), TILES_TIMEOUT_MS);
  try {
    const response = await fetch(MAP_TILES_URL, { signal: timeoutController.signal });
    cachedTiles = response.ok ? read(await response.json()) : null;
  } catch {
  } finally {
    clearTimeout(timer);
  }
  return cachedTiles;
}

/** Returns the tile source once the service responds. Null means that the offline map is used. */
export function useStreetTiles() {
  const [streets, setStreets] = useState(cachedTiles);
  // On crowded networks, the first request may fail, so retry when the connection returns.
  useWhenOnline(() => void fetchStreetTiles().then(setStreets));
  return {
    streets,
    /** Switches to the offline map if no tile loads. The next map tries the tile server again. */
    giveUpStreets() {
      cachedTiles = null;
      setStreets(null);
    },
  };
}
