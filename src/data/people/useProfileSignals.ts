import { type RowChange, useRowChanges } from '../../core/backend/useRowChanges';
import type { Row } from '../records';

/** More can't be listened to at once. */
const MAX_IDS = 100;

/** Hears which of these people come online, go or hide: the first hundred of them. */
export function useProfileSignals(
  topic: string,
  ids: readonly string[],
  onSignal: (signal: Row<'profile_signals'>) => void,
) {
  useRowChanges(ids.length ? topic : null, [
    {
      table: 'profile_signals',
      filter: `user_id=in.(${ids.slice(0, MAX_IDS).sort().join()})`,
      // Of a deleted account nothing is told.
      onRow: ({ new: row }: RowChange) => 'user_id' in row && onSignal(row as Row<'profile_signals'>),
    },
  ]);
}
