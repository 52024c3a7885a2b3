import { useEffect } from 'react';
import type { CardEvent } from '../eventkit/card/props';
import { eventMedia } from '../eventkit/eventMedia';
import { setUpcomingMediaSource } from '../eventkit/media/batchedLikes';

const MAX_CARDS = 100;

/** Loads the likes of the next cards together with those of the visible card. */
export function usePrefetchLikes(cards: CardEvent[]) {
  useEffect(() => {
    setUpcomingMediaSource((eventId) => {
      const index = cards.findIndex(({ id }) => id === eventId);
      const next = index < 0 ? [] : cards.slice(index + 1, index + 1 + MAX_CARDS);
      return next.flatMap((event) => eventMedia(event).map(({ url }) => url)).filter(Boolean);
    });
    return () => setUpcomingMediaSource(() => []);
  }, [cards]);
}
