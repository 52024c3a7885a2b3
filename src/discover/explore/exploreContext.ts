import { createContext, useContext } from 'react';
import type { LatLon } from '../../core/geo';
import type { Event } from '../../data/records';
import type { ExploreSizes } from './exploreSizes';

export interface ExploreContextValue {
  userId: string | null;
  /** Rounded to the minute. */
  now: Date;
  /** Increases when all sections must reload. */
  refreshKey: number;
  /** Whether events are still loading after a pull to refresh. */
  isRefreshing: boolean;
  /** Events with guests on site or many new RSVPs and vibes. */
  hotIds: ReadonlySet<string>;
  /** Position from the device, or else from the profile. Null if unknown. */
  place: LatLon | null;
  /** Removes events that were cancelled or have ended. */
  onlyListed: <E extends Pick<Event, 'id' | 'event_date' | 'event_time' | 'end_date' | 'end_time'>>(
    events: readonly E[] | undefined,
  ) => E[];
  size: ExploreSizes;
}

export const ExploreContext = createContext<ExploreContextValue | null>(null);

export const useExploreContext = () => useContext(ExploreContext) as ExploreContextValue;
