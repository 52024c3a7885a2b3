import { Activity, type ReactNode, useRef, useState } from 'react';
import { RefreshControl, ScrollView, StyleSheet, View } from 'react-native';
import { LAUNCH_MINIMAL } from '../../core/settings/features';
import { CAN_PULL } from '../../device/pull';
import { hasDoor, openDoor } from '../../shell/doors';
import { SlotRows } from '../../shell/SlotRows';
import type { TabProps } from '../../shell/tabs';
import { COLUMN, GUTTER, PAGE_END, RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { BrandLogo } from '../../ui/BrandLogo';
import { ChipRow } from '../../ui/ChipRow';
import { Column, useColumn } from '../../ui/Column';
import { ErrorState } from '../../ui/ErrorState';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { NearView } from '../../ui/NearView';
import { Page } from '../../ui/Page';
import { Pill } from '../../ui/Pill';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { SearchField } from '../../ui/SearchField';
import { Skeleton } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { SearchResults } from '../search/SearchResults';
import { useSearch } from '../search/useSearch';
import { Block } from './Block';
import { ExploreContext } from './exploreContext';
import { Found } from './Found';
import { HeroCard } from './HeroCard';
import { MoodRow } from './MoodRow';
import { EXPLORE_SPORTS } from './moods';
import { chooseCategory, chooseMoods, isNarrowed, showsSports, titleOf, WIDE } from './narrowing';
import { Pointer } from './Pointer';
import { AppUpgrades } from './sections/AppUpgrades';
import { Birthdays } from './sections/Birthdays';
import { Categories } from './sections/Categories';
import { Matches } from './sections/Matches';
import { NearYou } from './sections/NearYou';
import { PeopleNear } from './sections/PeopleNear';
import { PhotoWall } from './sections/PhotoWall';
import { Rising } from './sections/Rising';
import { Routes } from './sections/Routes';
import { Trending } from './sections/Trending';
import { sizesIn } from './sizes';
import { TileRow, TileShapes } from './TileRow';
import { TrendingTags } from './TrendingTags';
import { type Explore, useExplore } from './useExplore';
import { Welcome } from './Welcome';

/** Sections further below are read when the reader comes near them. */
const AHEAD = 250;
const ALL_SPORTS = 'all';
const SPORTS = [{ key: ALL_SPORTS, label: 'All Sports' }, ...EXPLORE_SPORTS];

/** The tab "Explore": what is on, for whoever does not know the night's name yet. */
export default function ExploreScreen({ onAuthRequired, tabActive }: TabProps['explore']) {
  const roles = useRoles();
  const explore = useExplore(tabActive);
  const scroller = useRef<ScrollView>(null);
  return (
    <Page background={<LiquidBackground intensity={0.8} />}>
      <ScrollView
        ref={scroller}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        refreshControl={
          CAN_PULL ? (
            <RefreshControl
              refreshing={explore.isRefreshing}
              onRefresh={explore.refresh}
              tintColor={roles.primary}
              colors={[roles.primary]}
              progressBackgroundColor={roles.surface}
            />
          ) : undefined
        }
        contentContainerStyle={styles.page}
      >
        <Column max={COLUMN.browse + 2 * GUTTER} style={styles.column}>
          <Sections
            explore={explore}
            onAuthRequired={onAuthRequired}
            onTop={() => scroller.current?.scrollTo({ y: 0, animated: true })}
          />
        </Column>
      </ScrollView>
    </Page>
  );
}

interface SectionsProps {
  explore: Explore;
  onAuthRequired: () => void;
  onTop: () => void;
}

function Sections({ explore, onAuthRequired, onTop }: SectionsProps) {
  const { userId, events, hero, state, renew } = explore;
  const size = sizesIn(useColumn() - 2 * GUTTER);
  const { isWide } = size;
  const [typed, setTyped] = useState('');
  const search = useSearch(typed);
  const [narrowing, setNarrowing] = useState(WIDE);
  const isNarrow = isNarrowed(narrowing);
  const isMissing = state === 'error' && !events.length;

  const field = (
    <SearchField
      value={typed}
      onChangeText={setTyped}
      placeholder="Search events, artists, venues..."
      label="Search events, artists, and venues"
      accessibilityHint="Results appear below as you type"
      style={styles.field}
    />
  );
  const choices = (
    <MoodRow
      moods={narrowing.moods}
      isBeside={isWide}
      onChange={(moods) => setNarrowing(chooseMoods(narrowing, moods))}
    />
  );
  const sports = showsSports(narrowing) && (
    <Block title="Pick a Sport">
      <ChipRow
        label="Sport"
        bleed={GUTTER}
        options={SPORTS}
        value={narrowing.sport ?? ALL_SPORTS}
        onChange={(sport) => setNarrowing({ ...narrowing, sport: sport === ALL_SPORTS ? null : sport })}
      />
    </Block>
  );
  const found = isNarrow && (
    <Found narrowing={narrowing} moment={events} onClear={() => setNarrowing(WIDE)} />
  );
  const featured = hero ? (
    <HeroCard event={hero} {...size.hero} />
  ) : (
    state === 'loading' && <Skeleton {...size.hero} radius={RADIUS.card} />
  );

  return (
    <ExploreContext value={{ ...explore, onAuthRequired, size }}>
      <Welcome />
      <View style={styles.head}>
        <View style={isWide ? styles.name : styles.fill}>
          <ScreenHeader
            gutter={0}
            title="Explore"
            caption="Discover your next Yolv"
            mark={<BrandLogo size={34} />}
            actions={!isWide && <TalentPill />}
          />
        </View>
        {isWide && field}
        {isWide && <TalentPill />}
      </View>
      {!isWide && field}
      {search.isActive && (
        <View style={styles.results}>
          <SearchResults
            search={search}
            people={search.found.users}
            head={
              <Text variant="over" role="heading">
                {`Events — ${search.found.events.length} result${search.found.events.length === 1 ? '' : 's'}`}
              </Text>
            }
            empty={{ title: `No results for "${typed}"` }}
          />
        </View>
      )}
      <Activity mode={search.isActive ? 'hidden' : 'visible'}>
        <Ways />
        {isWide ? (
          <View style={styles.beside}>
            <View style={{ width: size.hero.width }}>{featured}</View>
            <View style={styles.fill}>{choices}</View>
          </View>
        ) : (
          choices
        )}
        {sports}
        {found}
        {isMissing && !isNarrow && (
          <ErrorState
            title="Explore could not be loaded"
            message="Check your connection and try again."
            onRetry={renew}
          />
        )}
        <TrendingTags onSelect={setTyped} />
        {!isWide && <View style={styles.hero}>{featured}</View>}
        <PeopleNear />
        {!isNarrow && <Rising />}
        {!isNarrow && !isMissing && (events.length > 0 || state === 'loading') && (
          <Block title={titleOf(narrowing)} onRetry={state === 'error' ? renew : undefined}>
            {events.length ? <TileRow label="Happening now" events={events} /> : <TileShapes />}
          </Block>
        )}
        <Below height={size.tile.height}>
          <NearYou />
        </Below>
        <View style={styles.banner}>
          <Pointer
            icon="map"
            title="EVENTS NEAR YOU"
            line="Find Zuzez by distance, category & crew · map on mobile"
            end="navigation"
            onPress={() => openDoor('scout', {})}
          />
        </View>
        <Below height={size.tile.height}>
          <Matches />
        </Below>
        <Below height={size.tile.height}>
          <Trending />
        </Below>
        <Below height={size.tile.height}>
          <Routes />
        </Below>
        <Below height={size.tile.height}>
          <Categories
            onSelect={(key) => {
              setNarrowing(chooseCategory(narrowing, key));
              onTop();
            }}
          />
        </Below>
        <Below height={size.tile.height}>
          <Birthdays />
        </Below>
        <SlotRows host="explore" given={{ userId }} />
        <Below height={size.tile.height}>
          <PhotoWall />
        </Below>
        <Below height={size.tile.height}>
          <AppUpgrades />
        </Below>
        <View style={styles.foot}>
          {hasDoor('tutorials') && (
            <Pointer
              icon="book-open"
              title="APP TUTORIALS"
              line="Learn every feature · Master Dav Orozo"
              end="chevron-right"
              onPress={() => openDoor('tutorials', {})}
            />
          )}
          {!userId && (
            <Pointer
              icon="user-plus"
              title="Join Dav Orozo"
              line="Post events, vibe, react & connect with creators"
              end="chevron-right"
              onPress={onAuthRequired}
            />
          )}
        </View>
      </Activity>
    </ExploreContext>
  );
}

/** A section that is read when the reader comes near it. */
const Below = ({ height, children }: { height: number; children: ReactNode }) => (
  <NearView height={height} ahead={AHEAD}>
    {children}
  </NearView>
);

const TalentPill = () =>
  hasDoor('talentBoard') && (
    <Pill
      icon="award"
      label="Rovor"
      accessibilityLabel="Open Talent Rovor leaderboard"
      onPress={() => openDoor('talentBoard', {})}
    />
  );

/** Ways to people and helpers, as far as they exist. */
function Ways() {
  const people = [
    hasDoor('directory') && (
      <Pointer
        key="directory"
        icon="users"
        title="Find Ravazu"
        line="Search & connect"
        onPress={() => openDoor('directory', {})}
      />
    ),
    hasDoor('whoWasThere') && (
      <Pointer
        key="whoWasThere"
        icon="clock"
        title="Who Was There"
        line="Find by time & place"
        color="#f97316"
        onPress={() => openDoor('whoWasThere', {})}
      />
    ),
  ].filter(Boolean);
  return (
    <>
      {!LAUNCH_MINIMAL && hasDoor('services') && (
        <View style={styles.ways}>
          <Pointer
            icon="truck"
            title="YOLV SERVICES · LIVE"
            line="Bakkie hire · Muscle · Event logistics. Reliable Ravazu active near you."
            color="#10b981"
            end="arrow-right"
            onPress={() => openDoor('services', {})}
          />
        </View>
      )}
      {people.length > 0 && <View style={styles.ways}>{people}</View>}
    </>
  );
}

const styles = StyleSheet.create({
  page: { paddingBottom: PAGE_END },
  column: { paddingTop: SPACING.sm, paddingHorizontal: GUTTER },
  fill: { flex: 1, minWidth: 0 },
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACING.lg },
  name: { width: 230 },
  field: { flex: 1, minHeight: 48, marginTop: SPACING.sm },
  results: { paddingTop: GUTTER },
  ways: { flexDirection: 'row', gap: ROW_GAP, marginTop: ROW_GAP },
  beside: { flexDirection: 'row', gap: SPACING.lg, marginTop: ROW_GAP },
  hero: { marginTop: GUTTER },
  banner: { marginTop: GUTTER },
  foot: { gap: ROW_GAP, marginTop: SPACING.lg },
});
