import { groupThousands } from '../../core/text/numbers';
import { Skeleton } from '../../ui/Skeleton';
import { StatRow } from '../../ui/StatRow';
import type { LineupState } from './useLineup';

/** Four numbers about the month. Renders nothing for a month without events. */
export function MonthStats({
  lineup: { monthStats, numbers },
}: {
  lineup: Pick<LineupState, 'monthStats' | 'numbers'>;
}) {
  if (!monthStats.total) return numbers.state === 'loading' ? <Skeleton height={67} radius={18} /> : null;
  return (
    <StatRow
      stats={[
        { label: 'Zuzez', value: groupThousands(monthStats.total) },
        { label: 'Locked In', value: groupThousands(monthStats.going) },
        { label: 'Vibes', value: monthStats.categories },
        { label: 'Free', value: monthStats.hasFree ? 'Yes' : 'No' },
      ]}
    />
  );
}
