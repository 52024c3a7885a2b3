import { Activity, useRef, useState } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, View } from 'react-native';
import { CAN_PULL } from '../../device/pull';
import type { TabProps } from '../../shell/tabs';
import { COLUMN, GUTTER, PAGE_END, SPACING } from '../../theme';
import { Column, useColumn } from '../../ui/Column';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { Page } from '../../ui/Page';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { SearchField } from '../../ui/SearchField';
import { Text } from '../../ui/Text';
import { ToastsBelow } from '../../ui/toast/ToastsBelow';
import { SearchResults } from '../search/SearchResults';
import { type Search, useSearch } from '../search/useSearch';
import { ExploreContext } from './exploreContext';
import { Sections } from './Sections';
import { sizesIn } from './sizes';
import { type Explore, useExplore } from './useExplore';
import { TalentPill } from './Ways';
import { Welcome } from './Welcome';

/** The tab "Explore": what is on, for whoever does not know the night's name yet. */
export default function ExploreScreen({ tabActive }: TabProps['explore']) {
  const explore = useExplore(tabActive);
  const scroller = useRef<ScrollViewInstance>(null);
  return (
    <Page background={<LiquidBackground intensity={0.8} />}>
      <ScrollView
        ref={scroller}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        refreshControl={
          CAN_PULL ? (
            <PullToRefresh refreshing={explore.isRefreshing} onRefresh={explore.refresh} />
          ) : undefined
        }
        contentContainerStyle={styles.page}
      >
        <Column max={COLUMN.browse + 2 * GUTTER} style={styles.column}>
          <Content explore={explore} onTop={() => scroller.current?.scrollTo({ y: 0, animated: true })} />
        </Column>
      </ScrollView>
    </Page>
  );
}

interface ContentProps {
  explore: Explore;
  onTop: () => void;
}

function Content({ explore, onTop }: ContentProps) {
  const size = sizesIn(useColumn() - 2 * GUTTER);
  const { isWide } = size;
  const [typed, setTyped] = useState('');
  const search = useSearch(typed);
  const field = (
    <SearchField
      value={typed}
      onChangeText={setTyped}
      placeholder="Search events, artists, venues..."
      label="Search events, artists, and venues"
      accessibilityHint="Results appear below as you type"
      style={isWide ? styles.besideName : styles.field}
    />
  );
  return (
    <ExploreContext value={{ ...explore, size }}>
      <Welcome />
      <View style={styles.head}>
        <View style={isWide ? styles.name : styles.fill}>
          <ScreenHeader
            gutter={0}
            title="Explore"
            caption="Discover your next Yolv"
            actions={!isWide && <TalentPill />}
          />
        </View>
        {isWide && field}
        {isWide && <TalentPill />}
      </View>
      <View>
        {!isWide && field}
        <ToastsBelow />
      </View>
      {search.isActive && <Results search={search} />}
      {/* It keeps its place and choices meanwhile. */}
      <Activity mode={search.isActive ? 'hidden' : 'visible'}>
        <Sections explore={explore} onTag={setTyped} onTop={onTop} />
      </Activity>
    </ExploreContext>
  );
}

function Results({ search }: { search: Search }) {
  const { events, users } = search.found;
  return (
    <View style={styles.results}>
      <SearchResults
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
  page: { paddingBottom: PAGE_END },
  column: { paddingTop: SPACING.sm, paddingHorizontal: GUTTER },
  fill: { flex: 1, minWidth: 0 },
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACING.lg },
  name: { width: 230 },
  field: { marginTop: SPACING.sm },
  besideName: { flex: 1 },
  results: { paddingTop: GUTTER },
});
