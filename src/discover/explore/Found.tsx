import type { Event } from '../../data/records';
import { CATEGORY_CONFIG, getCategoryLabel } from '../../eventkit/categories';
import { EmptyState } from '../../ui/EmptyState';
import { Block } from './Block';
import { type Narrowing, titleOf } from './narrowing';
import { TileRow, TileShapes } from './TileRow';
import { useFound } from './useFound';

interface Props {
  narrowing: Narrowing;
  happening: readonly Event[];
  onClear: () => void;
}

/** The events of a mood or category, right below what was chosen. */
export function Found({ narrowing, happening, onClear }: Props) {
  const { state, events, reload } = useFound(narrowing, happening);
  const { category } = narrowing;
  return (
    <Block
      title={titleOf(narrowing)}
      action={{ label: 'See all', onPress: onClear }}
      onRetry={state === 'error' ? reload : undefined}
    >
      {events.length > 0 && <TileRow label={titleOf(narrowing)} events={events} />}
      {!events.length && state === 'loading' && <TileShapes />}
      {!events.length && state === 'ready' && (
        <EmptyState
          icon={CATEGORY_CONFIG[category ?? '']?.icon ?? 'search'}
          title={`No ${category ? `${getCategoryLabel(category)} ` : ''}events right now.`}
          message="Check back soon or post one!"
        />
      )}
    </Block>
  );
}
