import { useEffect, useState } from 'react';
import { PLATFORM } from '../../core/settings/platform';
import { createPlayer, type Player } from './player';

/** One for as long as the screen is shown; another `term` has a new one, and null none. */
export function usePlayer(term: number | null): Player | undefined {
  const [player, setPlayer] = useState<Player>();
  useEffect(() => {
    if (term === null) return;
    const made = createPlayer();
    setPlayer(made);
    return () => {
      setPlayer(undefined);
      made.end();
    };
  }, [term]);
  return player;
}

/** An Android phone keeps the view of every page that a player was seen on, until that player is given back. */
const RENEWED_AFTER = PLATFORM === 'android' ? 60 : null;
const termOf = (place: number) => (RENEWED_AFTER ? Math.floor(place / RENEWED_AFTER) : 0);

/**
 * Players that are handed on, for three pages that stand ready: each goes on to whatever its frame shows next. `places`:
 * which page that is, counted from the first one.
 */
export const usePlayers = ([one, two, three]: readonly number[]) => [
  usePlayer(termOf(one)),
  usePlayer(termOf(two)),
  usePlayer(termOf(three)),
];
