import { useRef } from 'react';
import { tell } from '../core/notice';
import type { TrendingItem } from '../data/trendingManager';
import type { Feed } from './useFeed';

const SCROLL_MS = 200;
const SHOWN_MS = 3000;
/** Where the card stands in the list, from its top. */
const BELOW = 0.15;

/** A tap on what trends points at its card, or turns to events like it. */
export function useTrendingPress(
  { list, marks, choose }: Feed,
  showInList: (eventId: string, below: number) => void,
) {
  const ends = useRef(new Map<string, ReturnType<typeof setTimeout>>());

  return (row: TrendingItem) => {
    const text = (row.description || row.title || '').toLowerCase().slice(0, 10);
    const event =
      list.events.find(({ id }) => id === row.event_id) ??
      (text ? list.events.find(({ title }) => title?.toLowerCase().includes(text)) : undefined);
    if (!event) {
      if (row.category) choose({ category: row.category });
      return tell('Showing related events');
    }
    marks.change(event.id, { isHighlighted: true });
    clearTimeout(ends.current.get(event.id));
    ends.current.set(
      event.id,
      setTimeout(() => marks.change(event.id, { isHighlighted: false }), SHOWN_MS),
    );
    setTimeout(() => showInList(event.id, BELOW), SCROLL_MS);
  };
}
