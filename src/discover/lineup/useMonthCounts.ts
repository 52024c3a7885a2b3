import { useState } from 'react';
import { CalendarManager, type DaySummary } from '../../data/events/feeds/calendarManager';
import { useRead } from '../../data/kit/useRead';
import type { Event } from '../../data/records';
import { updateDayCounts } from './lineupDays';

const NO_DAYS: DaySummary[] = [];

interface CountChange {
  event: Event;
  by: 1 | -1;
}

/** What each day of a month, and those around today, have to offer; changes count as they are heard of. */
export function useMonthCounts(month: string) {
  // The days around today stay in sight while another month is read.
  const { value, state, reload } = useRead(
    'days',
    async () => {
      const days = await CalendarManager.fetchDays(month);
      return days && { month, days };
    },
    month,
  );
  const [liveChanges, setLiveChanges] = useState<{ since?: object; changes: CountChange[] }>({ changes: [] });
  const changes = liveChanges.since === value ? liveChanges.changes : [];
  const days = changes.reduce(
    (all, { event, by }) => updateDayCounts(all, event, by),
    value?.days ?? NO_DAYS,
  );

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
      setLiveChanges((now) => {
        const before = now.since === value ? now.changes : [];
        return { since: value, changes: [...before, { event, by }] };
      });
    },
  };
}
