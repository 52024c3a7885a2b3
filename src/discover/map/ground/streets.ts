import { useState } from 'react';
import { MAP_TILES_URL } from '../../../core/settings/settings';
import { useBackOnline } from '../../../device/network/useBackOnline';

/** Vector tiles in the OpenMapTiles schema, and whom they come from. */
export interface Streets {
  tiles: string[];
  maxzoom: number;
  credit: string;
}

const PATIENCE_MS = 5000;

let known: Streets | null = null;

function read(answer: any): Streets | null {
  const tiles = Array.isArray(answer?.tiles)
    ? answer.tiles.filter((tile: unknown) => /^https?:\/\/\S+\{z\}/.test(String(tile)))
    : [];
  const credit = String(answer?.attribution ?? '')
    .replace(/<[^>]*>/g, ' ')
    .replace(/&copy;/g, '©')
    .replace(/\s+/g, ' ')
    .trim();
  return tiles.length ? { tiles, maxzoom: Number(answer.maxzoom) || 14, credit } : null;
}

async function ask() {
  if (known || !MAP_TILES_URL) return known;
  const giveUp = new AbortController();
  const timer = setTimeout(() => giveUp.abort(), PATIENCE_MS);
  try {
    const answer = await fetch(MAP_TILES_URL, { signal: giveUp.signal });
    known = answer.ok ? read(await answer.json()) : null;
  } catch {
  } finally {
    clearTimeout(timer);
  }
  return known;
}

/** The tile service, as soon as it answers; null means that the map draws its own ground. */
export function useStreets() {
  const [streets, setStreets] = useState(known);
  // On a crowd's slow line they may come only later, while the map stands open.
  useBackOnline(() => void ask().then(setStreets));
  return {
    streets,
    /** No tile came: the map goes on without, and the next one asks again. */
    giveUpStreets() {
      known = null;
      setStreets(null);
    },
  };
}
