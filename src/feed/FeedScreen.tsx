import type { FlashListRef } from '@shopify/flash-list';
import { useEffect, useRef, useState } from 'react';
import { type NativeScrollEvent, type NativeSyntheticEvent, StyleSheet, View } from 'react-native';
import { useSteady } from '../core/hooks/useSteady';
import { haptics, RichHaptics } from '../device/haptics';
import { ShakeDetector } from '../device/shakeDetector';
import type { CardEvent, CardSection } from '../eventkit/card/props';
import { openDoor } from '../shell/doors';
import { useAuth } from '../shell/session/useAuth';
import type { FeedSection } from '../shell/slots';
import type { TabProps } from '../shell/tabs';
import { ColumnWidth } from '../ui/Column';
import { LiquidBackground } from '../ui/motion/LiquidBackground';
import { Page } from '../ui/Page';
import { useWindow } from '../ui/useWindow';
import { cardState } from './cardState';
import { FeedAside } from './FeedAside';
import { FeedButtons } from './FeedButtons';
import { FeedEmpty } from './FeedEmpty';
import { FeedHeader } from './FeedHeader';
import { FeedList } from './FeedList';
import { type FeedOverlay, FeedOverlays } from './FeedOverlays';
import { FeedContext } from './feedContext';
import { feedSpace } from './feedSpace';
import { ListTitle } from './ListTitle';
import { SafetyAlertBanner } from './SafetyAlertBanner';
import { useCardActions } from './useCardActions';
import { useCheckins } from './useCheckins';
import { useFeed } from './useFeed';
import { useFeedDoors } from './useFeedDoors';
import { useFeedLayout } from './useFeedLayout';
import { useJourney } from './useJourney';
import { useLikesAhead } from './useLikesAhead';
import { useSafetyAlert } from './useSafetyAlert';
import { useSectionReveal } from './useSectionReveal';
import { useTaps } from './useTaps';
import { useTrendingPress } from './useTrendingPress';

const SIDEBAR = 220;
const FAR_DOWN = 600;
const SHAKE_PAUSE_MS = 4000;
const JITTER = 12;
const AT_TOP = {
  isFarDown: false,
  /** On the way down. */
  isReading: false,
  /** Past the header. */
  isInCards: false,
};
const KEYS = Object.keys(AT_TOP) as (keyof typeof AT_TOP)[];

/** The first tab: what's on, and who is going. */
export default function FeedScreen(props: TabProps['feed']) {
  const { onAuthRequired, onNavigateToServices, onNavigateToReels } = props;
  const window = useWindow();
  const [measured, setMeasured] = useState(0);
  const space = feedSpace(measured || window.width - (window.wide ? SIDEBAR : 0));
  const [overlay, setOverlay] = useState<FeedOverlay | null>(null);
  const [scrolled, setScrolled] = useState(AT_TOP);
  const scroller = useRef<FlashListRef<CardEvent>>(null);
  const lastY = useRef(0);
  const sections = useSectionReveal(scroller);

  const { profile, loading, user } = useAuth();
  const feed = useFeed(props.refreshKey);
  const { userId, shown, list, trending } = feed;
  const { layout, toggle } = useFeedLayout();
  useLikesAhead(shown);
  const journey = useJourney(userId);
  const doors = useFeedDoors(feed, props);
  const actions = useCardActions(userId, journey);
  const safety = useSafetyAlert(profile?.suburb || profile?.location, !loading || (!!user && !!profile));

  const rowOf = (eventId: string) => (layout === 'list' ? shown.findIndex(({ id }) => id === eventId) : -1);
  const showInList = (eventId: string, below = 0) => {
    const index = rowOf(eventId);
    if (index < 0) return;
    const viewOffset = -below * window.height;
    void scroller.current?.scrollToIndex({ index, animated: true, viewOffset });
  };
  const onTrendingPress = useTrendingPress({
    feed,
    hasCard: (eventId) => rowOf(eventId) >= 0,
    showInList,
    open: doors.onSelectEvent,
  });
  const taps = useTaps({
    feed,
    open: doors.onSelectEvent,
    vibe: actions.onVibe,
    showRing: (anchor) => setOverlay({ kind: 'ring', anchor }),
  });

  const onFetchCheckins = useCheckins();
  const handlers = useSteady({
    ...doors,
    ...actions,
    ...taps,
    onAuthRequired,
    onNavigateToServices,
    onOpenEventById: doors.openEventById,
    onSetReactorsEvent: (eventId: string) => setOverlay({ kind: 'reactors', eventId }),
    onToggleSection(eventId: string, section: CardSection) {
      const { openSection } = cardState.get(eventId);
      const next = openSection === section ? null : section;
      sections.expect(next && eventId);
      cardState.change(eventId, { openSection: next });
    },
    onSectionShown: sections.reveal,
    onFetchCheckins,
    onShake() {
      const event = shown[Math.floor(Math.random() * shown.length)];
      if (!event) return;
      void RichHaptics.heavy();
      doors.onSelectEvent(event);
    },
    onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
      const { y } = nativeEvent.contentOffset;
      const moved = y - lastY.current;
      if (Math.abs(moved) < JITTER) return;
      lastY.current = y;
      const next = {
        isFarDown: y > FAR_DOWN,
        isReading: moved > 0 && y > JITTER,
        isInCards: y > (scroller.current?.getFirstItemOffset() ?? 0),
      };
      if (KEYS.some((key) => next[key] !== scrolled[key])) setScrolled(next);
    },
  });
  useEffect(() => {
    ShakeDetector.start(handlers.onShake, SHAKE_PAUSE_MS);
    return ShakeDetector.stop;
  }, [handlers]);

  const section: FeedSection = {
    userId,
    events: list.events,
    topEvent: trending.events[0] ?? null,
    onAuthRequired,
    onOpenEvent: doors.onSelectEvent,
    onOpenEventById: doors.openEventById,
    onShowInList: showInList,
    onPostEvent: doors.openPost,
    onNavigateToServices,
    onNavigateToReels,
  };
  const onSeeAll = () => setOverlay({ kind: 'trending' });

  return (
    <Page background={<LiquidBackground intensity={0.9} />}>
      {safety.alert && <SafetyAlertBanner alert={safety.alert} onClose={safety.dismiss} />}
      <View
        ref={sections.room}
        style={styles.room}
        onLayout={({ nativeEvent }) => setMeasured(nativeEvent.layout.width)}
      >
        <FeedContext value={{ userId, handlers, space, ways: handlers }}>
          <ColumnWidth value={space.width}>
            <FeedList
              ref={scroller}
              feed={feed}
              layout={layout}
              space={space}
              holdsPlace={scrolled.isInCards}
              onScroll={handlers.onScroll}
              onSelectEvent={handlers.onSelectEvent}
              header={
                <>
                  <FeedHeader
                    feed={feed}
                    space={space}
                    section={section}
                    layout={layout}
                    onToggleLayout={toggle}
                    onRoulette={doors.openRoulette}
                    onPathMap={() => openDoor('pathMap', {})}
                    onTrendingPress={onTrendingPress}
                    onSeeAllTrending={onSeeAll}
                  />
                  <ListTitle
                    count={shown.length}
                    hasMore={list.hasMore}
                    isRefreshing={list.busy === 'asked'}
                    onRefresh={list.refresh}
                    onPost={doors.openPost}
                  />
                </>
              }
              empty={<FeedEmpty feed={feed} onPost={doors.openPost} />}
            />
          </ColumnWidth>
        </FeedContext>
        {space.side !== null && (
          <FeedAside
            left={space.side}
            section={section}
            feed={feed}
            onPress={onTrendingPress}
            onSeeAll={onSeeAll}
          />
        )}
        <FeedButtons
          isFarDown={scrolled.isFarDown}
          isReading={scrolled.isReading}
          pinned={journey.pinned.length}
          onTop={() => {
            haptics.light();
            scroller.current?.scrollToTop({ animated: true });
          }}
          onJourney={() => void doors.openJourney(journey.pinned)}
          onPost={doors.openPost}
        />
      </View>
      {overlay && (
        <FeedOverlays
          overlay={overlay}
          feed={feed}
          handlers={handlers}
          onTrendingPress={onTrendingPress}
          onChange={setOverlay}
        />
      )}
    </Page>
  );
}

const styles = StyleSheet.create({ room: { flex: 1 } });
