import type { PastTouchDown } from '../../data/progress/pastTouchDowns';
import { eventDayOf, toTimestamp, withoutMissing } from './counting';

export interface TouchDownMemory {
  yearsAgo: number;
  when: string;
  title: string;
  venue: string | null;
  city: string | null;
  date: string;
}

/** Returns Touch Downs on this date in earlier years, most recent year first. */
export function findMemories(nights: readonly (PastTouchDown | null)[], now: number): TouchDownMemory[] {
  const today = eventDayOf(now);
  return withoutMissing(nights)
    .flatMap((night): TouchDownMemory[] => {
      const at = toTimestamp(night.checked_in_at);
      if (at === null) return [];
      const { year, month, day } = eventDayOf(at);
      const yearsAgo = today.year - year;
      if (month !== today.month || day !== today.day || yearsAgo < 1) return [];
      return [
        {
          yearsAgo,
          when: `${yearsAgo} year${yearsAgo === 1 ? '' : 's'} ago today`,
          title: (typeof night.title === 'string' && night.title.trim()) || night.venue_name || 'a Yolv',
          venue: night.venue_name || null,
          city: night.city || null,
          date: new Date(at).toISOString(),
        },
      ];
    })
    .sort((a, b) => a.yearsAgo - b.yearsAgo);
}
