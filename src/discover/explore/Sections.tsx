import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SlotRows } from '../../shell/SlotRows';
import { GUTTER, RADIUS, ROW_GAP, SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { ErrorState } from '../../ui/ErrorState';
import { NearView } from '../../ui/NearView';
import { Skeleton } from '../../ui/Skeleton';
import { Block } from './Block';
import { useExploreShared } from './exploreContext';
import { Found } from './Found';
import { HeroCard } from './HeroCard';
import { MoodRow } from './MoodRow';
import { EXPLORE_SPORTS } from './moods';
import { chooseCategory, chooseMoods, isNarrowed, showsSports, WIDE } from './narrowing';
import { Birthdays } from './sections/Birthdays';
import { Categories } from './sections/Categories';
import { Matches } from './sections/Matches';
import { NearYou, useNearYou } from './sections/NearYou';
import { PeopleNear } from './sections/PeopleNear';
import { PhotoWall } from './sections/PhotoWall';
import { Rising } from './sections/Rising';
import { Routes } from './sections/Routes';
import { Trending } from './sections/Trending';
import { TileRow, TileShapes } from './TileRow';
import { TrendingTags } from './TrendingTags';
import type { Explore } from './useExplore';
import { useRowOrder } from './useRowOrder';
import { WaysOn, WaysToPeople, WayToMap } from './Ways';

/** Sections further below are read when the reader comes near them. */
const AHEAD = 100;
const ALL_SPORTS = 'all';
const SPORTS = [{ key: ALL_SPORTS, label: 'All Sports' }, ...EXPLORE_SPORTS];

interface Props {
  explore: Explore;
  onTag: (tag: string) => void;
  /** Brings the page's top into view. */
  onTop: () => void;
}

/** Everything there is to browse. What a choice finds stands right below it. */
export function Sections({ explore, onTag, onTop }: Props) {
  const { events, hero, state, renew } = explore;
  const shared = useExploreShared();
  const { size, userId, isRefreshing } = shared;
  const [narrowing, setNarrowing] = useState(WIDE);
  const isNarrow = isNarrowed(narrowing);
  const featuredIds = hero ? [hero.id] : [];
  const near = useNearYou(shared, featuredIds, { isWaiting: state === 'loading' && !hero, isRefreshing });
  const aboveNow = [...featuredIds, ...near.events.map(({ id }) => id)];
  const onNow = useRowOrder(events, aboveNow, { isWaiting: near.isLoading, isRefreshing });

  const featured = hero ? (
    <HeroCard event={hero} {...size.hero} />
  ) : (
    state === 'loading' && <Skeleton {...size.hero} radius={RADIUS.card} />
  );
  const isBeside = size.isWide && !!featured;
  const choices = (
    <MoodRow
      moods={narrowing.moods}
      isBeside={isBeside}
      onChange={(moods) => setNarrowing(chooseMoods(narrowing, moods))}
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
      {showsSports(narrowing) && (
        <Block title="Pick a Sport">
          <ChipRow
            label="Sport"
            all={ALL_SPORTS}
            bleed={GUTTER}
            options={SPORTS}
            value={narrowing.sport ?? ALL_SPORTS}
            onChange={(sport) => {
              const isCleared = sport === ALL_SPORTS || sport === narrowing.sport;
              setNarrowing({ ...narrowing, sport: isCleared ? null : sport });
            }}
          />
        </Block>
      )}
      {isNarrow && <Found narrowing={narrowing} happening={events} onClear={() => setNarrowing(WIDE)} />}
      {!isBeside && !!featured && <View style={styles.apart}>{featured}</View>}
      <NearYou near={near} />
      <WayToMap />
      {!isNarrow && happeningNow && (
        <Block title="Happening Now" onRetry={state === 'error' ? renew : undefined}>
          {onNow.length ? <TileRow label="Happening now" events={onNow} /> : <TileShapes />}
        </Block>
      )}
      {!isNarrow && onNow.length > 0 && (
        <Below>
          <Rising above={[...aboveNow, ...onNow.map(({ id }) => id)]} />
        </Below>
      )}
      <TrendingTags onSelect={onTag} />
      <Below>
        <Trending />
      </Below>
      <Below>
        <Categories
          onSelect={(key) => {
            setNarrowing(chooseCategory(narrowing, key));
            onTop();
          }}
        />
      </Below>
      <Below>
        <PeopleNear />
      </Below>
      <WaysToPeople />
      <Below>
        <Matches />
      </Below>
      <Below>
        <Birthdays />
      </Below>
      <Below>
        <Routes />
      </Below>
      <SlotRows host="explore" given={{ userId }} />
      <Below>
        <PhotoWall />
      </Below>
      <WaysOn isGuest={!userId} />
    </>
  );
}

/** Keeps about the room of a section until it is near. */
function Below({ children }: { children: ReactNode }) {
  const { tile } = useExploreShared().size;
  return (
    <NearView height={tile.height} ahead={AHEAD}>
      {children}
    </NearView>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1, minWidth: 0 },
  beside: { flexDirection: 'row', gap: SPACING.lg, marginTop: ROW_GAP },
  apart: { marginTop: GUTTER },
});
