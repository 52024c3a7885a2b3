import { FlashList } from '@shopify/flash-list';
import type { ReactNode, RefObject } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { inKm } from '../../core/text/grouped';
import type { Event } from '../../data/records';
import { GUTTER, PAGE_END, SPACING } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { InlineError } from '../../ui/InlineError';
import { rowNames } from '../../ui/rowNames';
import { Skeleton } from '../../ui/Skeleton';
import { SkipTo } from '../../ui/SkipTo';
import { ScoutFilters } from './ScoutFilters';
import { ScoutHead } from './ScoutHead';
import { ScoutRow } from './ScoutRow';
import { ScoutSkeleton } from './ScoutSkeleton';
import { CITY_WIDE, countLine, FINDING, isCityWide } from './scoutChoices';
import type { Scout } from './useScout';

const NAMES = rowNames<Event>(({ id }) => id);

interface Props {
  scout: Scout;
  /** Stands beside the title. */
  actions: ReactNode;
  onBack: () => void;
  /** What moves the map that stands beside it, which lifts the pins of rows that are pointed at. */
  besideMap: RefObject<ViewInstance | null> | null;
  onNavigateToEvent: (event: Event) => void;
}

/** What is on around somebody, as a list. */
export function WebScoutList({ scout, actions, onBack, besideMap, onNavigateToEvent }: Props) {
  const insets = useSafeAreaInsets();
  const { list, radiusKm } = scout;
  const { rows: events, total, state } = list;
  const isLoading = state === 'loading';
  const line =
    isLoading && (!events.length || list.isFormer)
      ? FINDING
      : events.length
        ? countLine(total, radiusKm, 'coming up near you')
        : ['', 'Events happening near you'];

  return (
    <View style={styles.page}>
      <View style={{ paddingTop: insets.top + SPACING.sm, gap: SPACING.sm, paddingBottom: SPACING.sm }}>
        <ScoutHead line={line} actions={actions} onBack={onBack} />
        <ScoutFilters {...scout} setRadiusKm={(km) => void scout.setRadiusKm(km)} />
      </View>
      {state === 'error' && (
        <InlineError
          title={events.length ? 'Could not look for new events' : 'Events unavailable'}
          onRetry={scout.renew}
          style={styles.fault}
        />
      )}
      {besideMap && events.length > 0 && <SkipTo label="Skip to the map" to={besideMap} />}
      {events.length ? (
        <FlashList
          data={events}
          {...NAMES}
          renderItem={({ item }) => (
            <ScoutRow
              event={item}
              from={scout.here}
              isChosen={!!besideMap && item.id === scout.chosen?.id}
              onPoint={besideMap ? scout.setPointed : undefined}
              onPress={onNavigateToEvent}
            />
          )}
          onEndReached={list.more}
          onEndReachedThreshold={1}
          contentContainerStyle={{ paddingBottom: PAGE_END }}
          ListFooterComponent={list.hasMore ? <Skeleton height={72} radius={14} style={styles.next} /> : null}
        />
      ) : isLoading ? (
        <ScoutSkeleton />
      ) : state === 'ready' ? (
        <Nothing {...scout} />
      ) : null}
    </View>
  );
}

type Choice = Pick<Scout, 'radiusKm' | 'setRadiusKm' | 'activeCategory' | 'setActiveCategory'>;

/** It speaks of the chosen kind alone: there may well be others. */
function Nothing({ radiusKm, setRadiusKm, activeCategory, setActiveCategory }: Choice) {
  const isNarrowed = activeCategory !== 'All';
  const what = isNarrowed ? `${activeCategory} events` : 'events';
  if (isCityWide(radiusKm)) {
    return (
      <EmptyState
        icon="map-search"
        material
        title={`No ${what} coming up`}
        message="New Zuzez show up here the moment they’re posted. Check back soon."
        action={
          isNarrowed ? { label: 'Show all events', onPress: () => setActiveCategory('All') } : undefined
        }
      />
    );
  }
  return (
    <EmptyState
      icon="map-search"
      material
      title="Nothing within range"
      message={`No ${what} within ${inKm(radiusKm)} of you. Widen the range to see what’s on.`}
      action={{ label: 'Show city-wide', onPress: () => void setRadiusKm(CITY_WIDE) }}
    />
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, minHeight: 0 },
  fault: { marginHorizontal: GUTTER, marginBottom: SPACING.sm },
  next: { marginHorizontal: GUTTER, width: 'auto' },
});
