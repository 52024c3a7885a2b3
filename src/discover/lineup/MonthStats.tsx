import { groupThousands } from '../../core/text/numbers';
import { Skeleton } from '../../ui/Skeleton';
import { StatRow } from '../../ui/StatRow';
import type { LineupState } from './useLineup';

/** Four numbers about the month. Renders nothing for a month without events. */
export function MonthStats({
  lineup: { figures, numbers },
}: {
  lineup: Pick<LineupState, 'figures' | 'numbers'>;
}) {
  if (!figures.total) return numbers.state === 'loading' ? <Skeleton height={67} radius={18} /> : null;
  return (
    <StatRow
      stats={[
        { label: 'Zuzez', value: groupThousands(figures.total) },
        { label: 'Locked In', value: groupThousands(figures.going) },
        { label: 'Vibes', value: figures.categories },
        { label: 'Free', value: figures.hasFree ? 'Yes' : 'No' },
      ]}
    />
  );
}
