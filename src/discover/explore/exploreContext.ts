import { createContext, useContext } from 'react';
import type { LatLon } from '../../core/geo';
import type { Event } from '../../data/records';
import type { ExploreSizes } from './exploreSizes';

export interface ExploreContextValue {
  userId: string | null;
  /** To the minute. */
  now: Date;
  /** Raised whenever everything is read anew. */
  refreshKey: number;
  /** The page was pulled down, and its events are still being read. */
  isRefreshing: boolean;
  /** Events that draw people right now. */
  hotIds: ReadonlySet<string>;
  /** Where the viewer is: by this device, else as their profile says; null while nobody knows. */
  place: LatLon | null;
  /** What was neither called off nor ended meanwhile. */
  onlyListed: <E extends Pick<Event, 'id' | 'event_date' | 'event_time' | 'end_date' | 'end_time'>>(
    events: readonly E[] | undefined,
  ) => E[];
  size: ExploreSizes;
}

export const ExploreContext = createContext<ExploreContextValue | null>(null);

export const useExploreContext = () => useContext(ExploreContext) as ExploreContextValue;
