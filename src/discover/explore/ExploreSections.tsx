import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SlotRows } from '../../shell/SlotRows';
import { GUTTER, RADIUS, ROW_GAP, SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { ErrorState } from '../../ui/ErrorState';
import { MountNearViewport } from '../../ui/MountNearViewport';
import { Skeleton } from '../../ui/Skeleton';
import { EventTileRow, TileRowSkeleton } from './EventTileRow';
import { ExploreBlock } from './ExploreSectionBlock';
import { useExploreContext } from './exploreContext';
import { includesSport, isFilterActive, NO_FILTER, withCategory, withMoods } from './exploreFilter';
import { MoreLinks, PeopleLinks, ScoutLink } from './exploreLinks';
import { HeroCard } from './HeroCard';
import { happeningTitle } from './happeningNow';
import { MatchingEvents } from './MatchingEvents';
import { MoodRow } from './MoodRow';
import { EXPLORE_SPORTS } from './moods';
import { BirthdaysToday } from './sections/BirthdaysToday';
import { CategoryGrid } from './sections/CategoryGrid';
import { MatchingPeople } from './sections/MatchingPeople';
import { NearbyEvents, useNearbyEvents } from './sections/NearbyEvents';
import { NearbyPeople } from './sections/NearbyPeople';
import { PhotoWall } from './sections/PhotoWall';
import { PopularRoutes } from './sections/PopularRoutes';
import { RisingEvents } from './sections/RisingEvents';
import { TrendingNow } from './sections/TrendingNow';
import { TrendingHashtags } from './TrendingHashtags';
import type { ExploreState } from './useExplore';
import { useStableRowOrder } from './useStableRowOrder';

/** Sections below the viewport load at this distance. */
const PRELOAD_DISTANCE = 100;
const ALL_SPORTS = 'all';
const SPORT_OPTIONS = [{ key: ALL_SPORTS, label: 'All Sports' }, ...EXPLORE_SPORTS];

interface Props {
  explore: ExploreState;
  onTag: (tag: string) => void;
  /** Scrolls to the top of the page. */
  onTop: () => void;
}

/** All sections of the Explore page. Results of a filter appear right below it. */
export function ExploreSections({ explore, onTag, onTop }: Props) {
  const { events, near, hero, state, refetchSections } = explore;
  const exploreContext = useExploreContext();
  const { now, size, userId, isRefreshing } = exploreContext;
  const [filter, setFilter] = useState(NO_FILTER);
  const isFiltered = isFilterActive(filter);
  const featuredIds = hero ? [hero.id] : [];
  const nearbyEvents = useNearbyEvents(exploreContext, featuredIds, {
    isWaiting: state === 'loading' && !hero,
    isRefreshing,
  });
  const idsAbove = [...featuredIds, ...nearbyEvents.events.map(({ id }) => id)];
  const runningEvents = useStableRowOrder(events, idsAbove, {
    isWaiting: nearbyEvents.isLoading,
    isRefreshing,
    near,
  });

  const featured = hero ? (
    <HeroCard event={hero} {...size.hero} />
  ) : (
    state === 'loading' && <Skeleton {...size.hero} radius={RADIUS.card} />
  );
  const isTwoPane = size.isWide && !!featured;
  const choices = (
    <MoodRow
      moods={filter.moods}
      isTwoPane={isTwoPane}
      onChange={(moods) => setFilter(withMoods(filter, moods))}
    />
  );

  if (state === 'error' && !events.length) {
    return (
      <ErrorState
        title="Explore could not be loaded"
        message="Check your connection and try again."
        onRetry={refetchSections}
      />
    );
  }
  const hasRunningEvents = events.length > 0 || state === 'loading';
  const listTitle = happeningTitle(runningEvents, now);
  return (
    <>
      {isTwoPane ? (
        <View style={styles.beside}>
          <View style={{ width: size.hero.width }}>{featured}</View>
          <View style={styles.fill}>{choices}</View>
        </View>
      ) : (
        choices
      )}
      {includesSport(filter) && (
        <ExploreBlock title="Pick a Sport">
          <ChipRow
            label="Sport"
            all={ALL_SPORTS}
            bleed={GUTTER}
            options={SPORT_OPTIONS}
            value={filter.sport ?? ALL_SPORTS}
            onChange={(sport) => {
              const isDeselected = sport === ALL_SPORTS || sport === filter.sport;
              setFilter({ ...filter, sport: isDeselected ? null : sport });
            }}
          />
        </ExploreBlock>
      )}
      {isFiltered && (
        <MatchingEvents filter={filter} runningEvents={events} onClear={() => setFilter(NO_FILTER)} />
      )}
      {!isTwoPane && !!featured && <View style={styles.apart}>{featured}</View>}
      <NearbyEvents nearbyEvents={nearbyEvents} />
      <ScoutLink />
      {!isFiltered && hasRunningEvents && (
        <ExploreBlock title={listTitle} onRetry={state === 'error' ? refetchSections : undefined}>
          {runningEvents.length ? (
            <EventTileRow label={listTitle} events={runningEvents} />
          ) : (
            <TileRowSkeleton />
          )}
        </ExploreBlock>
      )}
      {!isFiltered && runningEvents.length > 0 && (
        <LazySection>
          <RisingEvents idsAbove={[...idsAbove, ...runningEvents.map(({ id }) => id)]} />
        </LazySection>
      )}
      <TrendingHashtags onSelect={onTag} />
      <LazySection>
        <TrendingNow />
      </LazySection>
      <LazySection>
        <CategoryGrid
          onSelect={(key) => {
            setFilter(withCategory(filter, key));
            onTop();
          }}
        />
      </LazySection>
      <LazySection>
        <NearbyPeople />
      </LazySection>
      <PeopleLinks />
      <LazySection>
        <MatchingPeople />
      </LazySection>
      <LazySection>
        <BirthdaysToday />
      </LazySection>
      <LazySection>
        <PopularRoutes />
      </LazySection>
      <SlotRows host="explore" sectionProps={{ userId }} />
      <LazySection>
        <PhotoWall />
      </LazySection>
      <MoreLinks isSignedOut={!userId} />
    </>
  );
}

/** Reserves the approximate height of a section until it is near the viewport. */
function LazySection({ children }: { children: ReactNode }) {
  const { tile } = useExploreContext().size;
  return (
    <MountNearViewport height={tile.height} margin={PRELOAD_DISTANCE}>
      {children}
    </MountNearViewport>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1, minWidth: 0 },
  beside: { flexDirection: 'row', gap: SPACING.lg, marginTop: ROW_GAP },
  apart: { marginTop: GUTTER },
});
