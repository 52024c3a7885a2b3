import type { ReactNode } from 'react';
import type { SearchState } from '../search/useSearch';
import type { LineupState } from './useLineup';

/** What the page consists of, however wide the window is. */
export interface LineupLayoutProps {
  lineup: LineupState;
  search: SearchState;
  head: ReactNode;
  /** In place of the month, when it could not be loaded. */
  errorMessage: ReactNode;
  dayHead: ReactNode;
  /** Returns to today; undefined while its month is shown. */
  onToday?: () => void;
}
