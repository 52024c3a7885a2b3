import { useEffect, useEffectEvent, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { useSteady } from '../../core/hooks/useSteady';
import { localDay } from '../../core/time/time';
import { keyOf } from '../../data/kit/cacheKeys';
import { outdated } from '../../data/kit/outdated';
import { useOutdated } from '../../data/kit/useOutdated';
import { whenAwake } from '../../device/awake';
import { CAN_PULL } from '../../device/pull';
import { prepareDoor } from '../../shell/doors';
import { SlotRows } from '../../shell/SlotRows';
import { useAuth } from '../../shell/session/useAuth';
import { COLUMN, GUTTER, PAGE_END, SIDE_COLUMN_FROM, SPACING } from '../../theme';
import { Column } from '../../ui/Column';
import { InTurn, Turn } from '../../ui/InTurn';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { Page } from '../../ui/Page';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { ownPictures } from '../edit/ownPictures';
import { Folded, hasFolded } from './Folded';
import { Head } from './Head';
import { Tiles } from './Tiles';
import { useCounts } from './useCounts';
import { useOwnRow } from './useOwnRow';

/** The longest that a part of the page waits for the one above it, which would push it down. */
const PATIENCE_MS = 5000;
const NEEDED_OFFLINE = ['myTickets', 'settings', 'safety', 'emergency', 'editProfile', 'cutPicture'] as const;

/** The signed-in person's own profile: what they show, and the ways to what is theirs. */
export function OwnPage({ userId }: { userId: string }) {
  const { refreshProfile, updateProfile } = useAuth();
  const steady = useSteady({ updateProfile });
  const row = useOwnRow();
  const { counts, isReading } = useCounts(userId);
  // Where there are no figures, there may be no connection, nor a row.
  const isRead = counts ? !!row : !isReading;
  const [isHeadWhole, setHeadWhole] = useState(false);
  const [areTabsShown, setTabsShown] = useState(false);
  const [width, setWidth] = useState(0);
  const [turn, setTurn] = useState(0);
  const [isRefreshing, setRefreshing] = useState(false);
  const given = { userId, turn, touchDowns: counts?.touchDownCount ?? 0 };
  const isWide = useNow((now) => width >= SIDE_COLUMN_FROM && hasFolded(given, now));

  // It grows by what is read, and would push the tickets away from under a finger.
  useEffect(() => {
    const timer = setTimeout(() => setHeadWhole(true), isRead ? 0 : PATIENCE_MS);
    return () => clearTimeout(timer);
  }, [isRead]);
  useEffect(() => {
    if (!isHeadWhole) return;
    const timer = setTimeout(() => setTabsShown(true), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, [isHeadWhole]);

  // There may be no signal when they are needed.
  useEffect(() => NEEDED_OFFLINE.forEach(prepareDoor), []);
  useEffect(() => ownPictures.storeWith(steady.updateProfile), [steady]);

  // What they do at events moves their points: the page says so each time they come to it, and while they look.
  const moves = useOutdated(keyOf('profile', userId));
  const renewPoints = useEffectEvent(refreshProfile);
  useEffect(() => void renewPoints(), [moves]);

  const renew = () => {
    outdated('profile', { userId });
    setTurn(turn + 1);
    return refreshProfile();
  };
  const refresh = async () => {
    setRefreshing(true);
    await renew();
    setRefreshing(false);
  };
  const onDay = useEffectEvent(renew);
  useEffect(() => {
    let day = localDay();
    return whenAwake(() => {
      // The week, the streaks and the year are others by now.
      if (day === localDay()) return;
      day = localDay();
      void onDay();
    });
  }, []);

  return (
    <Page background={<LiquidBackground intensity={0.8} />}>
      <ScrollView
        showsVerticalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        refreshControl={
          CAN_PULL ? <PullToRefresh refreshing={isRefreshing} onRefresh={refresh} /> : undefined
        }
        contentContainerStyle={[styles.page, isWide && styles.wide]}
      >
        <Column style={isWide ? styles.column : undefined}>
          <Head
            userId={userId}
            row={row}
            counts={counts}
            turn={turn}
            isWide={width > COLUMN.feed}
            isWhole={isHeadWhole}
          />
          {isHeadWhole && (
            <InTurn style={styles.below}>
              <Tiles score={Number(row?.vibe_score ?? 0)} />
              <View
                onLayout={({ nativeEvent }) => {
                  if (nativeEvent.layout.height > 1) setTabsShown(true);
                }}
              >
                <SlotRows host="ownProfile" given={given} />
              </View>
              {/* The tabs' list would push it down. */}
              {!isWide && areTabsShown && (
                <Turn at={0}>
                  <Folded given={given} />
                </Turn>
              )}
            </InTurn>
          )}
        </Column>
        {isWide && (
          <Column max={COLUMN.side} style={styles.side}>
            <Folded given={given} />
          </Column>
        )}
      </ScrollView>
    </Page>
  );
}

const styles = StyleSheet.create({
  page: { paddingTop: SPACING.sm, paddingBottom: PAGE_END },
  wide: { flexDirection: 'row', justifyContent: 'center', gap: COLUMN.gap },
  column: { width: COLUMN.feed, alignSelf: 'flex-start' },
  side: { width: COLUMN.side, alignSelf: 'flex-start' },
  below: { gap: GUTTER, paddingTop: GUTTER, paddingHorizontal: GUTTER },
});
