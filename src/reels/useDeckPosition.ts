import { useState } from 'react';

interface DeckPosition {
  id: string | null;
  index: number;
  /** Counts swipes up and down. It determines which frame shows which item, independent of list changes. */
  position: number;
}

/** Position in a changing list, tracked by the reel's id instead of its index. */
export function useDeckPosition(reels: readonly { id: string }[]) {
  const [deckPosition, setDeckPosition] = useState<DeckPosition>({ id: null, index: 0, position: 0 });
  const foundIndex = reels.findIndex(({ id }) => id === deckPosition.id);
  // A removed reel is replaced by the next one.
  const index = foundIndex >= 0 ? foundIndex : Math.max(0, Math.min(deckPosition.index, reels.length - 1));
  const id = reels[index]?.id ?? null;
  if (id !== deckPosition.id || index !== deckPosition.index) setDeckPosition({ ...deckPosition, id, index });

  return {
    index,
    position: deckPosition.position,
    /** Moves one reel forwards or back; returns false at the end of the list. */
    move(step: 1 | -1) {
      const next = reels[index + step];
      if (next) setDeckPosition({ id: next.id, index: index + step, position: deckPosition.position + step });
      return !!next;
    },
    goTo: (reelId: string) => setDeckPosition((now) => ({ ...now, id: reelId, index: 0 })),
  };
}
