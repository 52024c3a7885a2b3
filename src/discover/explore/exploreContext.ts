import { createContext, useContext } from 'react';
import type { Spot } from '../../core/geo';
import type { Event } from '../../data/records';
import type { Sizes } from './sizes';

export interface ExploreShared {
  userId: string | null;
  /** To the minute. */
  now: Date;
  /** Raised whenever everything is read anew. */
  turn: number;
  /** The page was pulled down, and its events are still being read. */
  isRefreshing: boolean;
  /** Events that draw people right now. */
  hotIds: ReadonlySet<string>;
  /** Where the viewer is: by this device, else as their profile says; null while nobody knows. */
  place: Spot | null;
  /** What was neither called off nor ended meanwhile. */
  standing: <E extends Pick<Event, 'id' | 'event_date' | 'event_time' | 'end_date' | 'end_time'>>(
    events: readonly E[] | undefined,
  ) => E[];
  size: Sizes;
}

export const ExploreContext = createContext<ExploreShared | null>(null);

export const useExploreShared = () => useContext(ExploreContext) as ExploreShared;
