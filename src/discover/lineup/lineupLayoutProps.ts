import type { ReactNode } from 'react';
import type { SearchState } from '../search/useSearch';
import type { LineupState } from './useLineup';

/** Parts of the page, shared by the narrow and wide layouts. */
export interface LineupLayoutProps {
  lineup: LineupState;
  search: SearchState;
  head: ReactNode;
  /** Error message shown instead of the month. */
  errorMessage: ReactNode;
  dayHeader: ReactNode;
  /** Returns to today; undefined while the current month is shown. */
  onToday?: () => void;
}
