import { useState } from 'react';
import { CalendarManager, type DaySummary } from '../../data/events/feeds/calendarManager';
import { useRead } from '../../data/kit/useRead';
import type { Event } from '../../data/records';
import { updateDayCounts } from './lineupDays';

const NO_DAYS: DaySummary[] = [];

interface CountChange {
  event: Event;
  change: 1 | -1;
}

/** Returns the counts for each day of a month and for the days around today, with live updates. */
export function useMonthCounts(month: string) {
  // Keep the days around today visible while another month is loading.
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
    (all, { event, change }) => updateDayCounts(all, event, change),
    value?.days ?? NO_DAYS,
  );

  const isRead = value?.month === month;

  return {
    days,
    /** False if only the days around today are loaded. */
    isRead,
    /** After an error, the earlier data stays. */
    state: isRead || state === 'error' ? state : ('loading' as const),
    reload,
    count(event: Event, change: 1 | -1) {
      if (!value) return;
      setLiveChanges((now) => {
        const before = now.since === value ? now.changes : [];
        return { since: value, changes: [...before, { event, change }] };
      });
    },
  };
}
