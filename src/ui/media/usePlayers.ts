import { useEffect, useState } from 'react';
import { PLATFORM } from '../../core/settings/platform';
import { createPlayer, type MediaPlayer } from './player';

/** Creates a player for the lifetime of the screen. A new `generation` replaces it, null creates none. */
export function usePlayer(generation: number | null): MediaPlayer | undefined {
  const [player, setPlayer] = useState<MediaPlayer>();
  useEffect(() => {
    if (generation === null) return;
    const newPlayer = createPlayer();
    setPlayer(newPlayer);
    return () => {
      setPlayer(undefined);
      newPlayer.end();
    };
  }, [generation]);
  return player;
}

/** Android: a player retains the views of all pages it was shown on until it is released. */
const MAX_PAGES_PER_PLAYER = PLATFORM === 'android' ? 60 : null;
const generationOf = (pageIndex: number) =>
  MAX_PAGES_PER_PLAYER ? Math.floor(pageIndex / MAX_PAGES_PER_PLAYER) : 0;

/**
 * Returns players for three prerendered pages, given the pages' indexes. Each player is reused when its slot
 * shows another page.
 */
export const usePlayerPool = ([first, second, third]: readonly number[]) => [
  usePlayer(generationOf(first)),
  usePlayer(generationOf(second)),
  usePlayer(generationOf(third)),
];
