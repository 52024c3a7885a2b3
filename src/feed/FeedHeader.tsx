import { useEffect, useRef } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { feature } from '../core/settings/features';
import { ROW_GAP, SPACING, useRoles } from '../theme';
import { ChipRow } from '../ui/ChipRow';
import { IconButton } from '../ui/IconButton';
import { Pill } from '../ui/Pill';
import { ToastsBelow } from '../ui/toast/ToastsBelow';
import { FilterRow } from './FilterRow';
import { BAR, barTop, type FeedSpace, PILL } from './feedSpace';
import { FEED_MODES } from './filter';
import { ListTitle } from './ListTitle';
import type { Feed } from './useFeed';
import type { FeedLayout } from './useFeedLayout';

/** The other layout comes with a header of its own, where the keyboard goes on from the same button. */
let isToggled = false;

export interface FeedHeaderProps {
  feed: Feed;
  space: FeedSpace;
  layout: FeedLayout;
  onToggleLayout: () => void;
  onRoulette: () => void;
  onPathMap: () => void;
}

/** What stands above the first card, below the bar: which list, and what it is narrowed to. */
export function FeedHeader({ feed, space: { bleed }, layout, ...on }: FeedHeaderProps) {
  const roles = useRoles();
  const { userId, filter, choose, list, shown } = feed;
  const { top } = useSafeAreaInsets();
  const isGrid = layout === 'grid';
  const toggle = useRef<ViewInstance>(null);
  useEffect(() => {
    if (isToggled) toggle.current?.focus();
    isToggled = false;
  }, []);
  return (
    <View style={[styles.rows, { paddingTop: barTop(top) + BAR + SPACING.sm }]}>
      <ListTitle count={shown.length} hasMore={list.hasMore} />
      <ChipRow
        view
        label="Which events"
        options={FEED_MODES.filter(({ forMembers }) => userId || !forMembers)}
        value={filter.mode}
        onChange={(mode) => (mode === filter.mode ? list.refresh() : choose({ mode }))}
        bleed={bleed}
        gutter={bleed}
        after={
          <>
            <Pill
              icon="compass"
              label="Roulette"
              accessibilityLabel="Voru Roulette"
              onPress={on.onRoulette}
            />
            {!!userId && feature('pathMap') && <Pill icon="map" label="Path map" onPress={on.onPathMap} />}
          </>
        }
        end={
          <IconButton
            ref={toggle}
            icon={isGrid ? 'list' : 'grid'}
            label={isGrid ? 'Switch to list view' : 'Switch to grid view'}
            color={isGrid ? roles.primaryInk : undefined}
            size={PILL}
            iconSize={16}
            style={isGrid && { backgroundColor: roles.tint }}
            onPress={() => {
              isToggled = true;
              on.onToggleLayout();
            }}
          />
        }
      />
      <FilterRow feed={feed} bleed={bleed} />
      <ToastsBelow />
    </View>
  );
}

const styles = StyleSheet.create({ rows: { gap: SPACING.sm, paddingBottom: ROW_GAP } });
