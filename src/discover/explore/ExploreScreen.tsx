import { Activity, useRef, useState } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, View } from 'react-native';
import { HAS_PULL_TO_REFRESH } from '../../device/pullToRefresh';
import type { TabProps } from '../../shell/tabs';
import { COLUMN_WIDTH, GUTTER, PAGE_BOTTOM_SPACE, SPACING } from '../../theme';
import { Column, useColumnWidth } from '../../ui/Column';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { ScreenContainer } from '../../ui/ScreenContainer';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { SearchField } from '../../ui/SearchField';
import { Text } from '../../ui/Text';
import { ToastObstacle } from '../../ui/toast/ToastObstacle';
import { SearchResultList } from '../search/SearchResultList';
import { type SearchState, useSearch } from '../search/useSearch';
import { ExploreSections } from './ExploreSections';
import { ExploreContext } from './exploreContext';
import { TalentBoardPill } from './exploreLinks';
import { exploreSizesOf } from './exploreSizes';
import { FirstDayWelcome } from './FirstDayWelcome';
import { type ExploreState, useExplore } from './useExplore';

/** The "Explore" tab: events to discover without searching for a name. */
export default function ExploreScreen({ tabActive }: TabProps['explore']) {
  const explore = useExplore(tabActive);
  const scroller = useRef<ScrollViewInstance>(null);
  return (
    <ScreenContainer background={<LiquidBackground intensity={0.8} />}>
      <ScrollView
        ref={scroller}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        refreshControl={
          HAS_PULL_TO_REFRESH ? (
            <PullToRefresh refreshing={explore.isRefreshing} onRefresh={explore.refresh} />
          ) : undefined
        }
        contentContainerStyle={styles.page}
      >
        <Column max={COLUMN_WIDTH.browse + 2 * GUTTER} style={styles.column}>
          <ExploreContent
            explore={explore}
            onTop={() => scroller.current?.scrollTo({ y: 0, animated: true })}
          />
        </Column>
      </ScrollView>
    </ScreenContainer>
  );
}

interface ExploreContentProps {
  explore: ExploreState;
  onTop: () => void;
}

function ExploreContent({ explore, onTop }: ExploreContentProps) {
  const size = exploreSizesOf(useColumnWidth() - 2 * GUTTER);
  const { isWide } = size;
  const [query, setQuery] = useState('');
  const search = useSearch(query);
  const field = (
    <SearchField
      value={query}
      onChangeText={setQuery}
      placeholder="Search events, artists, venues..."
      label="Search events, artists, and venues"
      accessibilityHint="Results appear below as you type"
      style={isWide ? styles.besideName : styles.field}
    />
  );
  return (
    <ExploreContext value={{ ...explore, size }}>
      <FirstDayWelcome />
      <View style={styles.head}>
        <View style={isWide ? styles.name : styles.fill}>
          <ScreenHeader
            gutter={0}
            title="Explore"
            caption="Discover your next Yolv"
            actions={!isWide && <TalentBoardPill />}
          />
        </View>
        {isWide && field}
        {isWide && <TalentBoardPill />}
      </View>
      <View>
        {!isWide && field}
        <ToastObstacle />
      </View>
      {search.isActive && <ExploreResults search={search} />}
      {/* Hidden instead of unmounted, so that scroll position and filters are kept. */}
      <Activity mode={search.isActive ? 'hidden' : 'visible'}>
        <ExploreSections explore={explore} onTag={setQuery} onTop={onTop} />
      </Activity>
    </ExploreContext>
  );
}

function ExploreResults({ search }: { search: SearchState }) {
  const { events, users } = search.results;
  return (
    <View style={styles.results}>
      <SearchResultList
        search={search}
        people={users}
        head={
          <Text variant="over" role="heading">
            {`Events — ${events.length} result${events.length === 1 ? '' : 's'}`}
          </Text>
        }
        empty={{ title: `No results for "${search.text}"` }}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { paddingBottom: PAGE_BOTTOM_SPACE },
  column: { paddingTop: SPACING.sm, paddingHorizontal: GUTTER },
  fill: { flex: 1, minWidth: 0 },
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACING.lg },
  name: { width: 230 },
  field: { marginTop: SPACING.sm },
  besideName: { flex: 1 },
  results: { paddingTop: GUTTER },
});
