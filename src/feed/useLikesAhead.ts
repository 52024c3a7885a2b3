import { useEffect } from 'react';
import type { CardEvent } from '../eventkit/card/props';
import { eventMedia } from '../eventkit/eventMedia';
import { setComingPictures } from '../eventkit/media/gatheredLikes';

const CARDS = 100;

/** Lets the likes of the next cards come with those of the card in view. */
export function useLikesAhead(shown: CardEvent[]) {
  useEffect(() => {
    setComingPictures((eventId) => {
      const at = shown.findIndex(({ id }) => id === eventId);
      const next = at < 0 ? [] : shown.slice(at + 1, at + 1 + CARDS);
      return next.flatMap((event) => eventMedia(event).map(({ url }) => url)).filter(Boolean);
    });
    return () => setComingPictures(() => []);
  }, [shown]);
}
