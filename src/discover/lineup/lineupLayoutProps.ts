import type { ReactNode } from 'react';
import type { SearchState } from '../search/useSearch';
import type { LineupState } from './useLineup';

/** Parts of the page, shared by the narrow and wide layouts. */
export interface LineupLayoutProps {
  lineup: LineupState;
  search: SearchState;
  head: ReactNode;
  /** Shown below the calendar if the month could not be loaded. */
  errorMessage: ReactNode;
  dayHeader: ReactNode;
  /** Returns to today; undefined while the current month is shown. */
  onToday?: () => void;
}
