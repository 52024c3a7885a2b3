/*
 * Draws the part above the cards that scrolls with the feed: a heading, the mode chips with extra
 * pills and a layout switch, and the filter row. Mode choices go straight to the feed controller,
 * while layout, roulette and path map go to the parent's callbacks. FeedList keys its list by
 * layout, so a switch mounts a new header, and a module variable carries the focus request from
 * the old instance to the new one.
 */
import { useEffect, useRef } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { feature } from '../core/settings/features';
import { ROW_GAP, SPACING, useColors } from '../theme';
import { ChipRow } from '../ui/ChipRow';
import { IconButton } from '../ui/IconButton';
import { Pill } from '../ui/Pill';
import { ToastObstacle } from '../ui/toast/ToastObstacle';
import { FeedFilterRow } from './FeedFilterRow';
import { FeedListHeading } from './FeedListHeading';
import { FEED_BAR_HEIGHT, type FeedColumnLayout, FILTER_PILL_HEIGHT, feedBarTop } from './feedColumnLayout';
import { FEED_MODES } from './feedFilter';
import type { FeedController } from './useFeed';
import type { FeedLayout } from './useFeedLayout';

/**
 * True after the user has switched between list and grid. The new layout's header then focuses its switch,
 * for keyboard users.
 */
let isLayoutToggled = false;

export interface FeedHeaderProps {
  feed: FeedController;
  space: FeedColumnLayout;
  layout: FeedLayout;
  onToggleLayout: () => void;
  onRoulette: () => void;
  onPathMap: () => void;
}

/** Shows the feed's list selection and filters above the first card. */
export function FeedHeader({ feed, space: { bleed }, layout, ...handlers }: FeedHeaderProps) {
  const colors = useColors();
  const { userId, filter, choose, list, shown: cards } = feed;
  const { top } = useSafeAreaInsets();
  const isGrid = layout === 'grid';
  const toggle = useRef<ViewInstance>(null);
  // Runs once per mount. Clearing the flag every time uses the request up, so a later mount for
  // another reason doesn't pull the focus to the switch.
  useEffect(() => {
    if (isLayoutToggled) toggle.current?.focus();
    isLayoutToggled = false;
  }, []);
  // Pressing the chip of the current mode refreshes the list instead of choosing the mode again.
  // Modes marked forMembers need a userId. The top padding keeps the rows clear of the feed bar.
  return (
    <View style={[styles.rows, { paddingTop: feedBarTop(top) + FEED_BAR_HEIGHT + SPACING.sm }]}>
      <FeedListHeading count={cards.length} hasMore={list.hasMore} />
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
              onPress={handlers.onRoulette}
            />
            {!!userId && feature('pathMap') && (
              <Pill icon="map" label="Path map" onPress={handlers.onPathMap} />
            )}
          </>
        }
        end={
          <IconButton
            ref={toggle}
            icon={isGrid ? 'list' : 'grid'}
            label={isGrid ? 'Switch to list view' : 'Switch to grid view'}
            color={isGrid ? colors.primaryInk : undefined}
            size={FILTER_PILL_HEIGHT}
            iconSize={16}
            style={isGrid && { backgroundColor: colors.tint }}
            onPress={() => {
              // Must be set before the handler runs, so that the flag is in place when the next
              // header mounts.
              isLayoutToggled = true;
              handlers.onToggleLayout();
            }}
          />
        }
      />
      <FeedFilterRow feed={feed} bleed={bleed} />
      <ToastObstacle />
    </View>
  );
}

const styles = StyleSheet.create({ rows: { gap: SPACING.sm, paddingBottom: ROW_GAP } });
