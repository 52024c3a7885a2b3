import { FlashList } from '@shopify/flash-list';
import type { ReactNode, RefObject } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { withKmUnit } from '../../core/text/numbers';
import type { Event } from '../../data/records';
import { GUTTER, PAGE_BOTTOM_SPACE, SPACING } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { InlineError } from '../../ui/InlineError';
import { listRowKeys } from '../../ui/listRowKeys';
import { Skeleton } from '../../ui/Skeleton';
import { SkipLink } from '../../ui/SkipLink';
import { ScoutEventRow } from './ScoutEventRow';
import { ScoutFilters } from './ScoutFilters';
import { ScoutHeader } from './ScoutHeader';
import { ScoutSkeleton } from './ScoutSkeleton';
import { CITY_WIDE_KM, eventCountCaption, isCityWide, LOADING_CAPTION } from './scoutOptions';
import type { ScoutState } from './useScout';

const ROW_KEYS = listRowKeys<Event>(({ id }) => id);

interface Props {
  scout: ScoutState;
  /** Buttons next to the title. */
  actions: ReactNode;
  onBack: () => void;
  /**
   * Controls of the map next to the list; null without such a map. Hovering over a row highlights its pin
   * there.
   */
  mapControls: RefObject<ViewInstance | null> | null;
  onNavigateToEvent: (event: Event) => void;
}

/** List of events near the viewer. */
export function WebScoutList({ scout, actions, onBack, mapControls, onNavigateToEvent }: Props) {
  const insets = useSafeAreaInsets();
  const { list, radiusKm } = scout;
  const { rows: events, total, state } = list;
  const isLoading = state === 'loading';
  const caption =
    isLoading && (!events.length || list.isOutdated)
      ? LOADING_CAPTION
      : events.length
        ? eventCountCaption(total, radiusKm, 'coming up near you')
        : ['', 'Events happening near you'];

  return (
    <View style={styles.page}>
      <View style={{ paddingTop: insets.top + SPACING.sm, gap: SPACING.sm, paddingBottom: SPACING.sm }}>
        <ScoutHeader caption={caption} actions={actions} onBack={onBack} />
        <ScoutFilters {...scout} setRadiusKm={(km) => void scout.setRadiusKm(km)} />
      </View>
      {state === 'error' && (
        <InlineError
          title={events.length ? 'Could not look for new events' : 'Events unavailable'}
          onRetry={scout.refresh}
          style={styles.fault}
        />
      )}
      {mapControls && events.length > 0 && <SkipLink label="Skip to the map" to={mapControls} />}
      {events.length ? (
        <FlashList
          data={events}
          {...ROW_KEYS}
          renderItem={({ item }) => (
            <ScoutEventRow
              event={item}
              from={scout.ownPosition}
              isChosen={!!mapControls && item.id === scout.selectedEvent?.id}
              onHover={mapControls ? scout.setHoveredEvent : undefined}
              onPress={onNavigateToEvent}
            />
          )}
          onEndReached={list.more}
          onEndReachedThreshold={1}
          contentContainerStyle={{ paddingBottom: PAGE_BOTTOM_SPACE }}
          ListFooterComponent={list.hasMore ? <Skeleton height={72} radius={14} style={styles.next} /> : null}
        />
      ) : isLoading ? (
        <ScoutSkeleton />
      ) : state === 'ready' ? (
        <NoScoutResults {...scout} />
      ) : null}
    </View>
  );
}

type ScoutFilterControls = Pick<
  ScoutState,
  'radiusKm' | 'setRadiusKm' | 'activeCategory' | 'setActiveCategory'
>;

/** Mentions only the selected category, since others may have events. */
function NoScoutResults({ radiusKm, setRadiusKm, activeCategory, setActiveCategory }: ScoutFilterControls) {
  const isNarrowed = activeCategory !== 'All';
  const eventsText = isNarrowed ? `${activeCategory} events` : 'events';
  if (isCityWide(radiusKm)) {
    return (
      <EmptyState
        icon="map-search"
        material
        title={`No ${eventsText} coming up`}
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
      message={`No ${eventsText} within ${withKmUnit(radiusKm)} of you. Widen the range to see what’s on.`}
      action={{ label: 'Show city-wide', onPress: () => void setRadiusKm(CITY_WIDE_KM) }}
    />
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, minHeight: 0 },
  fault: { marginHorizontal: GUTTER, marginBottom: SPACING.sm },
  next: { marginHorizontal: GUTTER, width: 'auto' },
});
