import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SlotRows } from '../../shell/SlotRows';
import { GUTTER, RADIUS, ROW_GAP, SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { ErrorState } from '../../ui/ErrorState';
import { MountNearViewport } from '../../ui/MountNearViewport';
import { Skeleton } from '../../ui/Skeleton';
import { EventTileRow, TileRowSkeleton } from './EventTileRow';
import { Block } from './ExploreSectionBlock';
import { useExploreContext } from './exploreContext';
import { filterByCategory, filterByMoods, includesSport, isFilterActive, NO_FILTER } from './exploreFilter';
import { MoreLinks, PeopleLinks, ScoutLink } from './exploreLinks';
import { HeroCard } from './HeroCard';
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
  const { events, hero, state, renew } = explore;
  const shared = useExploreContext();
  const { size, userId, isRefreshing } = shared;
  const [narrowing, setNarrowing] = useState(NO_FILTER);
  const isNarrow = isFilterActive(narrowing);
  const featuredIds = hero ? [hero.id] : [];
  const nearbyEvents = useNearbyEvents(shared, featuredIds, {
    isWaiting: state === 'loading' && !hero,
    isRefreshing,
  });
  const aboveNow = [...featuredIds, ...nearbyEvents.events.map(({ id }) => id)];
  const onNow = useStableRowOrder(events, aboveNow, { isWaiting: nearbyEvents.isLoading, isRefreshing });

  const featured = hero ? (
    <HeroCard event={hero} {...size.hero} />
  ) : (
    state === 'loading' && <Skeleton {...size.hero} radius={RADIUS.card} />
  );
  const isBeside = size.isWide && !!featured;
  const choices = (
    <MoodRow
      moods={narrowing.moods}
      isTwoPane={isBeside}
      onChange={(moods) => setNarrowing(filterByMoods(narrowing, moods))}
    />
  );

  if (state === 'error' && !events.length) {
    return (
      <ErrorState
        title="Explore could not be loaded"
        message="Check your connection and try again."
        onRetry={renew}
      />
    );
  }
  const happeningNow = events.length > 0 || state === 'loading';
  return (
    <>
      {isBeside ? (
        <View style={styles.beside}>
          <View style={{ width: size.hero.width }}>{featured}</View>
          <View style={styles.fill}>{choices}</View>
        </View>
      ) : (
        choices
      )}
      {includesSport(narrowing) && (
        <Block title="Pick a Sport">
          <ChipRow
            label="Sport"
            all={ALL_SPORTS}
            bleed={GUTTER}
            options={SPORT_OPTIONS}
            value={narrowing.sport ?? ALL_SPORTS}
            onChange={(sport) => {
              const isCleared = sport === ALL_SPORTS || sport === narrowing.sport;
              setNarrowing({ ...narrowing, sport: isCleared ? null : sport });
            }}
          />
        </Block>
      )}
      {isNarrow && (
        <MatchingEvents narrowing={narrowing} happening={events} onClear={() => setNarrowing(NO_FILTER)} />
      )}
      {!isBeside && !!featured && <View style={styles.apart}>{featured}</View>}
      <NearbyEvents nearbyEvents={nearbyEvents} />
      <ScoutLink />
      {!isNarrow && happeningNow && (
        <Block title="Happening Now" onRetry={state === 'error' ? renew : undefined}>
          {onNow.length ? <EventTileRow label="Happening now" events={onNow} /> : <TileRowSkeleton />}
        </Block>
      )}
      {!isNarrow && onNow.length > 0 && (
        <LazySection>
          <RisingEvents above={[...aboveNow, ...onNow.map(({ id }) => id)]} />
        </LazySection>
      )}
      <TrendingHashtags onSelect={onTag} />
      <LazySection>
        <TrendingNow />
      </LazySection>
      <LazySection>
        <CategoryGrid
          onSelect={(key) => {
            setNarrowing(filterByCategory(narrowing, key));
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
      <MoreLinks isGuest={!userId} />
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
