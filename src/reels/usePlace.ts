import { useState } from 'react';

interface Place {
  id: string | null;
  index: number;
  /** Counts the way up and down. What stands in which of the three frames follows from it, whatever the list does. */
  turn: number;
}

/** Where somebody is in a list that changes around them: at one reel, not at one number. */
export function usePlace(reels: readonly { id: string }[]) {
  const [place, setPlace] = useState<Place>({ id: null, index: 0, turn: 0 });
  const found = reels.findIndex(({ id }) => id === place.id);
  // What is gone gives way to the next one.
  const index = found >= 0 ? found : Math.max(0, Math.min(place.index, reels.length - 1));
  const id = reels[index]?.id ?? null;
  if (id !== place.id || index !== place.index) setPlace({ ...place, id, index });

  return {
    index,
    turn: place.turn,
    /** One on or back; false at the end of the list. */
    move(step: 1 | -1) {
      const next = reels[index + step];
      if (next) setPlace({ id: next.id, index: index + step, turn: place.turn + step });
      return !!next;
    },
    goTo: (reelId: string) => setPlace((now) => ({ ...now, id: reelId, index: 0 })),
  };
}
