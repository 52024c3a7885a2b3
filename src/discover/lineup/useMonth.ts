import { useState } from 'react';
import { CalendarManager, type DayOfEvents } from '../../data/events/feeds/calendarManager';
import { useRead } from '../../data/kit/useRead';
import type { Event } from '../../data/records';
import { countedIn } from './days';

const NONE: DayOfEvents[] = [];

interface Change {
  event: Event;
  by: 1 | -1;
}

/** What each day of a month, and those around today, have to offer; changes count as they are heard of. */
export function useMonth(month: string) {
  // The days around today stay in sight while another month is read.
  const { value, state, reload } = useRead(
    'days',
    async () => {
      const days = await CalendarManager.fetchDays(month);
      return days && { month, days };
    },
    month,
  );
  const [heard, setHeard] = useState<{ since?: object; changes: Change[] }>({ changes: [] });
  const changes = heard.since === value ? heard.changes : [];
  const days = changes.reduce((all, { event, by }) => countedIn(all, event, by), value?.days ?? NONE);

  const isRead = value?.month === month;

  return {
    days,
    /** False while only the days around today are known of this month. */
    isRead,
    /** A failed read keeps what was known. */
    state: isRead || state === 'error' ? state : ('loading' as const),
    reload,
    count(event: Event, by: 1 | -1) {
      if (!value) return;
      setHeard((now) => {
        const before = now.since === value ? now.changes : [];
        return { since: value, changes: [...before, { event, by }] };
      });
    },
  };
}
