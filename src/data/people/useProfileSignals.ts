import { type RowChange, useRowChanges } from '../../core/backend/useRowChanges';
import type { Row } from '../records';

/** Maximum number of values in a realtime filter. */
const MAX_IDS = 100;

/**
 * Calls `onSignal` when one of the first hundred people comes online, goes offline or switches to ghost mode.
 */
export function useProfileSignals(
  topic: string,
  ids: readonly string[],
  onSignal: (signal: Row<'profile_signals'>) => void,
) {
  useRowChanges(ids.length ? topic : null, [
    {
      table: 'profile_signals',
      filter: `user_id=in.(${ids.slice(0, MAX_IDS).sort().join()})`,
      // DELETE events contain no status.
      onRow: ({ new: row }: RowChange) => 'user_id' in row && onSignal(row as Row<'profile_signals'>),
    },
  ]);
}
