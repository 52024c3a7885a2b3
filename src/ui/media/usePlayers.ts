import { useEffect, useState } from 'react';
import { createPlayer, type Player } from './player';

/**
 * Players that are handed on, for pages of which a few stand ready: each goes on to whatever its frame shows next. They are
 * there for as long as the screen is shown; a hidden one holds none.
 */
export function usePlayers(count: number): readonly Player[] | null {
  const [players, setPlayers] = useState<readonly Player[] | null>(null);
  useEffect(() => {
    const made = Array.from({ length: count }, createPlayer);
    setPlayers(made);
    return () => {
      setPlayers(null);
      for (const player of made) player.end();
    };
  }, [count]);
  return players;
}
