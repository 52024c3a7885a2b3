import type { Event } from '../../data/records';
import { CATEGORY_CONFIG, getCategoryLabel } from '../../eventkit/categories';
import { EmptyState } from '../../ui/EmptyState';
import { EventTileRow, TileRowSkeleton } from './EventTileRow';
import { ExploreBlock } from './ExploreSectionBlock';
import { type ExploreFilter, filterTitle } from './exploreFilter';
import { useMatchingEvents } from './useMatchingEvents';

interface Props {
  filter: ExploreFilter;
  runningEvents: readonly Event[];
  onClear: () => void;
}

/** Events that match the selected mood or category, shown right below it. */
export function MatchingEvents({ filter, runningEvents, onClear }: Props) {
  const { state, events, reload } = useMatchingEvents(filter, runningEvents);
  const { category } = filter;
  return (
    <ExploreBlock
      title={filterTitle(filter)}
      action={{ label: 'See all', onPress: onClear }}
      onRetry={state === 'error' ? reload : undefined}
    >
      {events.length > 0 && <EventTileRow label={filterTitle(filter)} events={events} />}
      {!events.length && state === 'loading' && <TileRowSkeleton />}
      {!events.length && state === 'ready' && (
        <EmptyState
          icon={CATEGORY_CONFIG[category ?? '']?.icon ?? 'search'}
          title={`No ${category ? `${getCategoryLabel(category)} ` : ''}events right now.`}
          message="Check back soon or post one!"
        />
      )}
    </ExploreBlock>
  );
}
