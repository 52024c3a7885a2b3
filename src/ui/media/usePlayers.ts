import { useEffect, useState } from 'react';
import { PLATFORM } from '../../core/settings/platform';
import { createPlayer, type Player } from './player';

/** One for as long as the screen is shown; another `term` has a new one, and null none. */
export function usePlayer(generation: number | null): Player | undefined {
  const [player, setPlayer] = useState<Player>();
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

/** An Android phone keeps the view of every page that a player was seen on, until that player is given back. */
const MAX_PAGES_PER_PLAYER = PLATFORM === 'android' ? 60 : null;
const generationOf = (pageIndex: number) =>
  MAX_PAGES_PER_PLAYER ? Math.floor(pageIndex / MAX_PAGES_PER_PLAYER) : 0;

/**
 * Players that are handed on, for three pages that stand ready: each goes on to whatever its frame shows next. `places`:
 * which page that is, counted from the first one.
 */
export const usePlayerPool = ([first, second, third]: readonly number[]) => [
  usePlayer(generationOf(first)),
  usePlayer(generationOf(second)),
  usePlayer(generationOf(third)),
];
