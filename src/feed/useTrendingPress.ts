import { useRef } from 'react';
import { tell } from '../core/tell';
import type { TrendingItem } from '../data/ranking/trendingManager';
import type { CardEvent } from '../eventkit/card/props';
import { cardState } from './cardState';
import type { Feed } from './useFeed';

const SCROLL_MS = 200;
const SHOWN_MS = 3000;
/** Where the card stands in the list, from its top. */
const BELOW = 0.15;

interface Given {
  feed: Feed;
  /** Whether the list shows this event as a card of its own. */
  hasCard: (eventId: string) => boolean;
  showInList: (eventId: string, below: number) => void;
  open: (event: CardEvent) => void;
}

/** A tap on what trends points at its card, or turns to events like it. */
export function useTrendingPress({ feed: { list, shown, choose }, hasCard, showInList, open }: Given) {
  const ends = useRef(new Map<string, ReturnType<typeof setTimeout>>());

  return (row: TrendingItem) => {
    const text = (row.description || row.title || '').toLowerCase().slice(0, 10);
    const known = [...list.events, ...shown];
    const event =
      known.find(({ id }) => id === row.event_id) ??
      (text ? known.find(({ title }) => title?.toLowerCase().includes(text)) : undefined);
    if (!event) {
      if (row.category) choose({ category: row.category });
      return tell('Showing related events');
    }
    // A tile of the grid, one stop of a tour, or filtered out: there is nothing to point at.
    if (!hasCard(event.id)) return open(event);
    cardState.change(event.id, { isHighlighted: true });
    clearTimeout(ends.current.get(event.id));
    ends.current.set(
      event.id,
      setTimeout(() => cardState.change(event.id, { isHighlighted: false }), SHOWN_MS),
    );
    setTimeout(() => showInList(event.id, BELOW), SCROLL_MS);
  };
}
