import { StyleSheet, View } from 'react-native';
import { SlotRows } from '../shell/SlotRows';
import type { FeedSection } from '../shell/slots';
import { ROW_GAP, SPACING } from '../theme';
import { ChipRow } from '../ui/ChipRow';
import { IconButton } from '../ui/IconButton';
import { NearView } from '../ui/NearView';
import { CategoryRow } from './CategoryRow';
import { FeedBar } from './FeedBar';
import type { FeedSpace } from './feedSpace';
import { FEED_MODES } from './filter';
import { DateFilterStrip } from './search/DateFilterStrip';
import { HashtagStrip } from './search/HashtagStrip';
import { SearchHistoryBar } from './search/SearchHistoryBar';
import { TrendingStrip } from './TrendingStrip';
import type { Feed } from './useFeed';
import type { FeedLayout } from './useFeedLayout';
import { VisitorBanner } from './VisitorBanner';

export interface FeedHeaderProps {
  feed: Feed;
  space: FeedSpace;
  section: FeedSection;
  layout: FeedLayout;
  onToggleLayout: () => void;
  onRoulette: () => void;
  onPathMap: () => void;
  onTrendingPress: Parameters<typeof TrendingStrip>[0]['onPress'];
  onSeeAllTrending: () => void;
}

/** Everything above the feed's first card. What has nothing to say takes no room. */
export function FeedHeader({ feed, space, section, layout, ...on }: FeedHeaderProps) {
  const { userId, filter, choose, text, setText, searchFor, list, trending } = feed;
  const { bleed } = space;
  const isGrid = layout === 'grid';
  // What was found stands right under the filters.
  const isSearching = !!text.trim();
  return (
    <>
      <View style={!bleed && styles.airy}>
        <FeedBar
          text={text}
          onChangeText={setText}
          onSearch={searchFor}
          section={section}
          onRoulette={on.onRoulette}
          onPathMap={on.onPathMap}
        />
      </View>
      {!isSearching && (
        <>
          <SlotRows host="feedHeader" given={section} />
          {space.side === null && <SlotRows host="feedPeople" given={section} />}
          {!userId && <VisitorBanner section={section} />}
        </>
      )}
      <SearchHistoryBar currentQuery={text} onSelect={searchFor} bleed={bleed} />
      <DateFilterStrip
        value={filter.date}
        onChange={(date, range) => choose({ date, range })}
        bleed={bleed}
        after={
          <NearView>
            <HashtagStrip currentQuery={text} onTagSelect={(tag) => setText(tag ? `#${tag}` : '')} />
          </NearView>
        }
      />
      <ChipRow
        label="Which events"
        options={FEED_MODES.filter(({ forMembers }) => userId || !forMembers)}
        value={filter.mode}
        onChange={(mode) => (mode === filter.mode ? list.refresh() : choose({ mode }))}
        bleed={bleed}
        gutter={bleed}
        end={
          <IconButton
            icon={isGrid ? 'list' : 'grid'}
            label={isGrid ? 'Switch to list view' : 'Switch to grid view'}
            kind={isGrid ? 'solid' : 'fill'}
            size={36}
            iconSize={16}
            onPress={on.onToggleLayout}
          />
        }
        style={styles.row}
      />
      <View style={styles.row}>
        <CategoryRow value={filter.category} onChange={(category) => choose({ category })} bleed={bleed} />
      </View>
      {space.side === null && !isSearching && (
        <TrendingStrip
          rows={trending.rows}
          space={space}
          onPress={on.onTrendingPress}
          onSeeAll={on.onSeeAllTrending}
        />
      )}
      {!isSearching && <SlotRows host="feedIntro" given={section} />}
    </>
  );
}

const styles = StyleSheet.create({ airy: { paddingTop: ROW_GAP }, row: { paddingTop: SPACING.sm } });
