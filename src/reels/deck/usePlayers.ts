import { useEffect, useState } from 'react';
import { createPlayer, type Player } from '../../ui/media/player';

/** One for each frame of the deck, for as long as the screen is shown: each goes on to whatever its frame shows next. */
export const FRAMES = 3;

export function usePlayers(): readonly Player[] | null {
  const [players, setPlayers] = useState<readonly Player[] | null>(null);
  useEffect(() => {
    const made = Array.from({ length: FRAMES }, createPlayer);
    setPlayers(made);
    return () => {
      setPlayers(null);
      for (const player of made) player.end();
    };
  }, []);
  return players;
}
