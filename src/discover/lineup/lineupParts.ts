import type { ReactNode } from 'react';
import type { Search } from '../search/useSearch';
import type { Lineup } from './useLineup';

/** What the page consists of, however wide the window is. */
export interface LineupParts {
  lineup: Lineup;
  search: Search;
  head: ReactNode;
  /** In place of the month, when it could not be loaded. */
  fault: ReactNode;
  dayHead: ReactNode;
  /** Returns to today; undefined while its month is shown. */
  onToday?: () => void;
}
