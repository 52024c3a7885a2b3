import { useState } from 'react';

interface DeckPosition {
  id: string | null;
  index: number;
  /** Counts the way up and down. What stands in which of the three frames follows from it, whatever the list does. */
  position: number;
}

/** Where somebody is in a list that changes around them: at one reel, not at one number. */
export function useDeckPosition(reels: readonly { id: string }[]) {
  const [deckPosition, setDeckPosition] = useState<DeckPosition>({ id: null, index: 0, position: 0 });
  const foundIndex = reels.findIndex(({ id }) => id === deckPosition.id);
  // What is gone gives way to the next one.
  const index = foundIndex >= 0 ? foundIndex : Math.max(0, Math.min(deckPosition.index, reels.length - 1));
  const id = reels[index]?.id ?? null;
  if (id !== deckPosition.id || index !== deckPosition.index) setDeckPosition({ ...deckPosition, id, index });

  return {
    index,
    turn: deckPosition.position,
    /** One on or back; false at the end of the list. */
    move(step: 1 | -1) {
      const next = reels[index + step];
      if (next) setDeckPosition({ id: next.id, index: index + step, position: deckPosition.position + step });
      return !!next;
    },
    goTo: (reelId: string) => setDeckPosition((now) => ({ ...now, id: reelId, index: 0 })),
  };
}
