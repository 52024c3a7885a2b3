import { type RowChange, useRowFeed } from '../../core/backend/useRowFeed';
import type { Row } from '../records';

/** More can't be listened to at once. */
const MOST = 100;

/** Hears which of these people come online, go or hide: the first hundred of them. */
export function useSignals(
  topic: string,
  ids: readonly string[],
  onSignal: (signal: Row<'profile_signals'>) => void,
) {
  useRowFeed(ids.length ? topic : null, [
    {
      table: 'profile_signals',
      filter: `user_id=in.(${ids.slice(0, MOST).sort().join()})`,
      // Of a deleted account nothing is told.
      onRow: ({ new: row }: RowChange) => 'user_id' in row && onSignal(row as Row<'profile_signals'>),
    },
  ]);
}
