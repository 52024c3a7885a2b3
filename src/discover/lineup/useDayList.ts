import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { CalendarManager, type DaysFilter } from '../../data/events/calendarManager';
import type { Event } from '../../data/records';
import { eventStore } from '../../eventkit/eventStore';
import type { LoadState } from '../../ui/ListStates';
import { inOrder, placeOf } from './days';

const FEWEST_AT_ONCE = 40;
const MOST_AT_ONCE = 100;

interface Held {
  /** What the rows were asked for. */
  subject: string;
  /** The moment by which they are sorted. */
  at: Date;
  state: LoadState;
  events: Event[];
  total: number;
}

const nothing = (subject: string): Held => ({
  subject,
  at: new Date(),
  state: 'loading',
  events: [],
  total: 0,
});
const holds = ({ events }: Held, { id }: Pick<Event, 'id'>) => events.some((event) => event.id === id);

/** Whether an event would stand among the rows that were read. */
const isInReach = ({ events, total, at }: Held, event: Event) =>
  events.length >= total || placeOf(event, at) < placeOf(events.at(-1)!, at);

/** The events of some days, page by page in the order of time, kept up with what happens. Null asks for nothing. */
export function useDayList(filter: DaysFilter | null) {
  const subject = JSON.stringify(filter);
  const [kept, setHeld] = useState(() => nothing(subject));
  const held = kept.subject === subject ? kept : nothing(subject);
  const start = useLatest();

  const load = async () => {
    if (!filter) return;
    const isLatest = start();
    const at = new Date();
    // Whoever comes back finds as many rows as there were.
    const size = Math.min(Math.max(held.events.length, FEWEST_AT_ONCE), MOST_AT_ONCE);
    setHeld({ ...held, state: 'loading' });
    const page = await CalendarManager.fetchPage(filter, at, 0, size);
    if (!isLatest()) return;
    if (!page) return setHeld((now) => ({ ...now, state: 'error' }));
    eventStore.learn(page.events, at.getTime());
    setHeld((now) => {
      const last = page.events.length < page.total && page.events.at(-1);
      const later = last ? now.events.filter((event) => placeOf(event, at) > placeOf(last, at)) : [];
      return { subject, at, state: 'ready', total: page.total, events: [...page.events, ...later] };
    });
  };
  const onSubject = useEffectEvent(load);
  useEffect(() => void onSubject(), [subject]);

  const more = async () => {
    if (!filter || held.state !== 'ready' || held.events.length >= held.total) return;
    const isLatest = start();
    const askedAt = Date.now();
    setHeld({ ...held, state: 'loading' });
    const page = await CalendarManager.fetchPage(filter, held.at, held.events.length);
    if (!isLatest()) return;
    if (!page) return setHeld((now) => ({ ...now, state: 'error' }));
    eventStore.learn(page.events, askedAt);
    setHeld((now) => {
      const events = [...now.events, ...page.events.filter((event) => !holds(now, event))];
      // A page without news ends the list, whatever was counted.
      return { ...now, state: 'ready', events, total: page.events.length ? page.total : events.length };
    });
  };

  return {
    ...held,
    reload: () => void load(),
    more: () => void more(),
    /** An event that belongs here, posted just now or moved here. */
    add(event: Event, isNew: boolean) {
      setHeld((now) => {
        if (now.subject !== subject || holds(now, event)) return now;
        if (isInReach(now, event))
          return { ...now, total: now.total + 1, events: inOrder([...now.events, event], now.at) };
        return isNew ? { ...now, total: now.total + 1 } : now;
      });
    },
    remove(event: Pick<Event, 'id'>) {
      setHeld((now) =>
        holds(now, event)
          ? { ...now, total: now.total - 1, events: now.events.filter(({ id }) => id !== event.id) }
          : now,
      );
    },
  };
}
