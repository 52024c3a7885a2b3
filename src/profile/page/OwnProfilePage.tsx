/*
 * Lays out the user's own profile and controls when each part appears and when its data is read
 * again. The header comes first, then the tiles and slot rows, and last the collapsed sections,
 * which move to a second column if there is room. Two flags drive this order; they only ever turn
 * true, and each has a timeout, so a slow read delays the page but can't hold it back for good.
 * Pulling down and resuming on a new day refetch everything, while a changed profile revision
 * rereads only the session's profile.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { useStableHandlers } from '../../core/hooks/useStableHandlers';
import { localDay } from '../../core/time/time';
import { queryKey } from '../../data/kit/cacheKeys';
import { invalidate } from '../../data/kit/invalidate';
import { useCacheRevision } from '../../data/kit/useCacheRevision';
import { onResume } from '../../device/onResume';
import { HAS_PULL_TO_REFRESH } from '../../device/pullToRefresh';
import { SlotRows } from '../../shell/SlotRows';
import { preloadScreen } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { COLUMN_WIDTH, GUTTER, PAGE_BOTTOM_SPACE, SIDE_COLUMN_MIN_WIDTH, SPACING } from '../../theme';
import { Column } from '../../ui/Column';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { RevealInOrder, RevealItem } from '../../ui/RevealInOrder';
import { ScreenContainer } from '../../ui/ScreenContainer';
import { pictureOutbox } from '../edit/pictureOutbox';
import { CollapsedSections, hasCollapsedSections } from './CollapsedSections';
import { OwnProfileHeader } from './OwnProfileHeader';
import { ProfileTiles } from './ProfileTiles';
import { useOwnProfileRow } from './useOwnProfileRow';
import { useOwnProfileStats } from './useOwnProfileStats';

/** Maximum time that a section waits for the one above it, to avoid layout shifts. */
const LAYOUT_TIMEOUT_MS = 5000;
/**
 * `as const` keeps the literal screen names; without it the entries would widen to plain strings.
 */
const OFFLINE_SCREENS = [
  'myTickets',
  'settings',
  'safety',
  'emergency',
  'editProfile',
  'cutPicture',
] as const;

export function OwnProfilePage({ userId }: { userId: string }) {
  const { refreshProfile, updateProfile } = useAuth();
  // The outbox effect below depends on this object and not on updateProfile itself, so a new
  // updateProfile alone doesn't make it run again.
  const stableHandlers = useStableHandlers({ updateProfile });
  const row = useOwnProfileRow();
  const { counts, isReading } = useOwnProfileStats(userId);
  // Wait for the profile row and the stats. Offline there are no stats, so wait only until their request has
  // failed.
  const isRead = counts ? !!row : !isReading;
  const [isHeaderComplete, setHeaderComplete] = useState(false);
  const [areTabsShown, setTabsShown] = useState(false);
  // Stays 0 until the first layout, so the page starts with one column.
  const [width, setWidth] = useState(0);
  const [refreshKey, setRefreshKey] = useState(0);
  const [isRefreshing, setRefreshing] = useState(false);
  // Shared by the slot rows, the collapsed sections and the check for a second column, so that all
  // three work from the same values. Touch-downs count as 0 while there are no stats.
  const slotProps = { userId, refreshKey, touchDowns: counts?.touchDownCount ?? 0 };
  // A second column needs both the width and at least one collapsed section to fill it. The latter
  // depends on the time, hence useNow.
  const isWide = useNow((now) => width >= SIDE_COLUMN_MIN_WIDTH && hasCollapsedSections(slotProps, now));

  // Wait until the header has its final height: growing later would move the tickets away from under a
  // finger.
  useEffect(() => {
    // When isRead turns true, the cleanup cancels the long wait and a new timer with 0 ms starts.
    // If the data arrives after 1200 ms, the header is complete about then and not at 5000 ms.
    const timer = setTimeout(() => setHeaderComplete(true), isRead ? 0 : LAYOUT_TIMEOUT_MS);
    return () => clearTimeout(timer);
  }, [isRead]);
  useEffect(() => {
    if (!isHeaderComplete) return;
    // Starts only when the header is complete. If nothing is read and no tabs get a height, the
    // collapsed sections appear about 5000 + 5000 ms after mounting.
    const timer = setTimeout(() => setTabsShown(true), LAYOUT_TIMEOUT_MS);
    return () => clearTimeout(timer);
  }, [isHeaderComplete]);

  // Preload these screens, which are needed without a connection.
  useEffect(() => OFFLINE_SCREENS.forEach(preloadScreen), []);
  // Whatever storeWith returns becomes the cleanup of this effect, so it has to be a function or
  // undefined.
  useEffect(() => pictureOutbox.storeWith(stableHandlers.updateProfile), [stableHandlers]);

  // Refetch when points change, such as after a check-in on another screen.
  const moves = useCacheRevision(queryKey('profile', userId));
  // Lets the effect call the current refreshProfile without depending on it. The effect also runs
  // on mount, so opening the page rereads the profile once.
  const refreshPoints = useEffectEvent(refreshProfile);
  useEffect(() => void refreshPoints(), [moves]);

  // The returned promise covers refreshProfile only, so the pull-to-refresh spinner doesn't wait
  // for what the sections read after the new refreshKey.
  const refreshAll = () => {
    invalidate('profile', { userId });
    setRefreshKey(refreshKey + 1);
    return refreshProfile();
  };
  const refresh = async () => {
    setRefreshing(true);
    await refreshAll();
    setRefreshing(false);
  };
  // Without useEffectEvent, the effect below would keep the refreshAll of the first render, in
  // which refreshKey is 0. A second new day would then set 1 again, and the sections would see no
  // change.
  const onDay = useEffectEvent(refreshAll);
  useEffect(() => {
    let day = localDay();
    return onResume(() => {
      // Refetch on a new day: weekly stats and streaks have changed.
      if (day === localDay()) return;
      // Updated before the refetch, so that resuming again on the same day doesn't start another
      // one.
      day = localDay();
      void onDay();
    });
  }, []);

  // The header's isWide only asks whether the page is wider than the feed column, so it can be
  // true while the page still has one column. With "handled", a button in an open name field
  // reacts to the first tap instead of that tap only closing the keyboard.
  return (
    <ScreenContainer background={<LiquidBackground intensity={0.8} />}>
      <ScrollView
        showsVerticalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        refreshControl={
          HAS_PULL_TO_REFRESH ? <PullToRefresh refreshing={isRefreshing} onRefresh={refresh} /> : undefined
        }
        contentContainerStyle={[styles.page, isWide && styles.wide]}
      >
        <Column style={isWide ? styles.column : undefined}>
          <OwnProfileHeader
            userId={userId}
            row={row}
            counts={counts}
            refreshKey={refreshKey}
            isWide={width > COLUMN_WIDTH.feed}
            isComplete={isHeaderComplete}
          />
          {isHeaderComplete && (
            <RevealInOrder style={styles.below}>
              <ProfileTiles score={Number(row?.vibe_score ?? 0)} />
              <View
                onLayout={({ nativeEvent }) => {
                  // Slot rows without content leave this view without height, which must not count
                  // as shown tabs. In that case the timer above lets the collapsed sections
                  // appear.
                  if (nativeEvent.layout.height > 1) setTabsShown(true);
                }}
              >
                <SlotRows host="ownProfile" sectionProps={slotProps} />
              </View>
              {/* Wait for the tabs above, as their list would push this section down. */}
              {!isWide && areTabsShown && (
                <RevealItem at={0}>
                  <CollapsedSections slotProps={slotProps} />
                </RevealItem>
              )}
            </RevealInOrder>
          )}
        </Column>
        {isWide && (
          <Column max={COLUMN_WIDTH.side} style={styles.side}>
            <CollapsedSections slotProps={slotProps} />
          </Column>
        )}
      </ScrollView>
    </ScreenContainer>
  );
}

/**
 * In the two-column layout both columns have fixed widths, and flex-start keeps the shorter one
 * from stretching to the height of the other.
 */
const styles = StyleSheet.create({
  page: { paddingTop: SPACING.sm, paddingBottom: PAGE_BOTTOM_SPACE },
  wide: { flexDirection: 'row', justifyContent: 'center', gap: COLUMN_WIDTH.gap },
  column: { width: COLUMN_WIDTH.feed, alignSelf: 'flex-start' },
  side: { width: COLUMN_WIDTH.side, alignSelf: 'flex-start' },
  below: { gap: GUTTER, paddingTop: GUTTER, paddingHorizontal: GUTTER },
});
