/*
 * Puts the home feed together: it gathers the feed data, scroll state, layout and sign-in state,
 * builds the rows, and hands them to the bar, the list, the side column and the overlays. Cards
 * and strips get their handlers and data through two contexts, while the overlays stand outside
 * these and receive props. The scroller ref is shared by the hooks that move or measure the list,
 * and row positions are looked up in the same rows array that the list draws. User actions pass
 * through one handlers object, where those that need an account are wrapped in requireSignIn.
 */
import type { FlashListRef } from '@shopify/flash-list';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStableHandlers } from '../core/hooks/useStableHandlers';
import { normalizeEvent } from '../data/events/normalizeEvent';
import { haptics, RichHaptics } from '../device/haptics';
import { ShakeDetector } from '../device/shakeDetector';
import type { CardSectionKey } from '../eventkit/card/props';
import { useContinueAfterSignIn } from '../eventkit/useContinueAfterSignIn';
import { openReport, openScreen, openSignIn } from '../shell/screens';
import { useAuth } from '../shell/session/useAuth';
import type { FeedSlotProps } from '../shell/slots';
import type { TabProps } from '../shell/tabs';
import { ColumnWidthContext } from '../ui/Column';
import { Lazy, preloadComponent } from '../ui/lazyComponent';
import { LiquidBackground } from '../ui/motion/LiquidBackground';
import { backStack } from '../ui/overlay/backStack';
import { ScreenContainer } from '../ui/ScreenContainer';
import { cardStateStore } from './cardStateStore';
import { FeedBar } from './FeedBar';
import { FeedHeader } from './FeedHeader';
import { FeedList } from './FeedList';
import { type FeedOverlay, FeedOverlays } from './FeedOverlays';
import { FeedPlaceholder } from './FeedPlaceholder';
import { FloatingFeedButtons } from './FloatingFeedButtons';
import { hasRoomForFloatingButtons } from './feedColumnLayout';
import { FeedContext, StripsContext } from './feedContext';
import { useFeedPeople } from './feedPeople';
import { buildFeedRows } from './feedRows';
import { visibleStrips } from './feedStrips';
import type { Row } from './renderFeedRow';
import { useAnchoredCard } from './useAnchoredCard';
import { useCardActions } from './useCardActions';
import { useFeed } from './useFeed';
import { useFeedLayout } from './useFeedLayout';
import { useFeedNavigation } from './useFeedNavigation';
import { useFeedSize } from './useFeedSize';
import { useJourney } from './useJourney';
import { usePictureTaps } from './usePictureTaps';
import { usePrefetchLikes } from './usePrefetchLikes';
import { useRequireSignIn } from './useRequireSignIn';
import { useRestoreScrollPosition } from './useRestoreScrollPosition';
import { useRevealSection } from './useRevealSection';
import { useScrollState } from './useScrollState';
import { useScrollToEvent } from './useScrollToEvent';

const MIN_SHAKE_INTERVAL_MS = 4000;
/**
 * Strips up to this distance above the viewport's bottom edge may still change: they haven't been read yet.
 */
const VIEWPORT_EDGE_TOLERANCE = 40;

/** Only wide windows have a side column. */
const loadSideColumn = () => import('./FeedSideColumn');

/** Shows the home feed with events, stories and friends' activity. */
export default function FeedScreen(props: TabProps['feed']) {
  const { onNavigateToServices, onNavigateToReels } = props;
  const scroller = useRef<FlashListRef<Row>>(null);
  const { scrolled, onScroll, resetScrollState } = useScrollState(scroller);
  const { feedSize, space, onLayout } = useFeedSize(scrolled.isAtTop);
  // Null means that no overlay is open.
  const [overlay, setOverlay] = useState<FeedOverlay | null>(null);
  const { containerRef, expect, reveal } = useRevealSection(scroller);

  const { user } = useAuth();
  const userId = user?.id ?? null;
  // A ref and not state: the callback given to useFeed below reads the value when it is called,
  // and writing it causes no render.
  const isBackFromSignIn = useRef(false);
  const afterSignIn = useContinueAfterSignIn(userId, (isFromTap) => {
    isBackFromSignIn.current = isFromTap;
    // A sign-in that didn't start from a tap moves the list to the top at once. After a tap the
    // user keeps their place.
    if (!isFromTap) scroller.current?.scrollToTop({ animated: false });
  });
  const feed = useFeed(props.refreshKey, () => isBackFromSignIn.current);
  const { shown: cards, list, trending } = feed;
  const { layout, toggle } = useFeedLayout();
  usePrefetchLikes(cards);
  const journey = useJourney(userId);
  // Handlers that move the list or change a card's height on purpose call release on this first:
  // opening a section, going to the top, and showing an event in the list.
  const anchoredCard = useAnchoredCard(scroller, userId, feed.filter);
  const requireSignIn = useRequireSignIn(userId, afterSignIn, anchoredCard);
  const navigation = useFeedNavigation(feed, props, requireSignIn);
  const actions = useCardActions(userId, journey);

  // The last argument is true during a refresh the user asked for, the same state that shows the
  // pull-to-refresh spinner.
  const people = useFeedPeople(userId, cards.length > 0, list.busy === 'asked');
  const strips = visibleStrips(feed.filter, feed.text, userId, space.side !== null);
  // As an effect event this reads the current strips without making them a dependency. The effect
  // below therefore runs when people changes, and not whenever the strips do. A failed preload is
  // ignored, so it causes no unhandled rejection.
  const fetchStrips = useEffectEvent(() => {
    for (const { load } of strips) preloadComponent(load).catch(() => {});
  });
  useEffect(() => {
    if (people) fetchStrips();
  }, [people]);
  // The list, the scroll hooks and isAhead need this same array, because they find a row by its
  // index in it.
  const rows = buildFeedRows(cards, strips, {
    isGrid: layout === 'grid',
    isComplete: !list.hasMore,
    insertedIds: list.insertedIds,
  });
  // The same flag tells FeedList to keep the scroll position when cards are added above.
  useRestoreScrollPosition(scroller, rows, scrolled.isInCards);

  const showInList = useScrollToEvent(scroller, rows, feedSize.height, navigation.openEventById);
  const taps = usePictureTaps({
    feed,
    openEvent: navigation.onSelectEvent,
    vibe: requireSignIn(actions.onVibe),
    showRing: (anchor) => setOverlay({ kind: 'ring', anchor }),
  });

  // The order matters: later keys win, so the wrapped versions replace the plain ones from the
  // spreads. With the spreads at the end, vibes, bookmarks and reactions would skip the sign-in
  // check.
  const handlers = useStableHandlers({
    ...navigation,
    ...actions,
    ...taps,
    onVibe: requireSignIn(actions.onVibe),
    onBookmark: requireSignIn(actions.onBookmark),
    onReact: requireSignIn(actions.onReact),
    onRsvpEvent: requireSignIn(navigation.onRsvpEvent, navigation.openRsvp),
    onReportTarget: requireSignIn(navigation.onReportTarget, ({ id, type }) => openReport(type, id)),
    onAuthRequired: requireSignIn((_eventId?: string) => void openSignIn()),
    onSetReactorsEvent: (eventId: string) => setOverlay({ kind: 'reactors', eventId }),
    onToggleSection(eventId: string, section: CardSectionKey) {
      // Reads the store at the time of the tap. A card has at most one open section: with "react"
      // open, another tap on it gives null and closes it, while a tap on a different section
      // replaces it.
      const { openSection } = cardStateStore.get(eventId);
      const next = openSection === section ? null : section;
      // Passes the event id when a section opens and null when it closes. This comes before the
      // store change, so it is known which card to expect by the time onSectionShown calls reveal.
      expect(next && eventId);
      anchoredCard.release();
      cardStateStore.change(eventId, { openSection: next });
    },
    onSectionShown: reveal,
    onShake() {
      // With 20 cards the index runs from 0 to 19. Without cards it is 0, the lookup gives
      // undefined, and the shake is ignored.
      const event = cards[Math.floor(Math.random() * cards.length)];
      // Ignore shakes while a sheet or page is open.
      if (!event || backStack.size) return;
      void RichHaptics.heavy();
      navigation.onSelectEvent(event);
    },
    onScroll(event: Parameters<typeof onScroll>[0]) {
      // This is the function from useScrollState and not a recursive call, because a method in an
      // object literal doesn't bind its own name.
      onScroll(event);
      anchoredCard.onScroll(event);
    },
    onToggleLayout() {
      toggle();
      // The new list mounts at offset 0 without firing `onScroll`, so reset the scroll state.
      resetScrollState();
    },
    onTrendingPress: (row: { event_id: string }) => navigation.openEventById(row.event_id),
    onSeeAll: () => setOverlay({ kind: 'trending' }),
    // The anchor is released before the animated scroll begins.
    onTop() {
      haptics.light();
      anchoredCard.release();
      scroller.current?.scrollToTop({ animated: true });
    },
    // Tells whether a row still lies below what the user can see. Without a mounted list or a
    // known layout for the row the answer is false.
    isAhead(rowKey: string) {
      const list = scroller.current;
      const rowLayout = list?.getLayout(rows.findIndex(({ key }) => key === rowKey));
      if (!list || !rowLayout) return false;
      // Distance from the viewport's top to the row: the offset of the first item plus the row's
      // own y, minus the scroll offset. With 200 + 1500 - 900 = 800 in a feed 776 high, the limit
      // is 736 and the row is ahead; scrolled to 1000 it is at 700 and is not.
      const top = list.getFirstItemOffset() + rowLayout.y - list.getAbsoluteLastScrollOffset();
      return top > feedSize.height - VIEWPORT_EDGE_TOLERANCE;
    },
  });
  // The cleanup stops the detector when the screen unmounts, and also before a restart if the
  // handlers object changes.
  useEffect(() => {
    ShakeDetector.start(handlers.onShake, MIN_SHAKE_INTERVAL_MS);
    return ShakeDetector.stop;
  }, [handlers]);

  // Trending events are only loaded for "For You". Other lists use the first trending row instead.
  const [topTrending] = trending.rows;
  const section: FeedSlotProps = {
    userId,
    events: list.events,
    laterIds: list.laterIds,
    hasMore: list.hasMore,
    topEvent:
      trending.events[0] ??
      (topTrending ? normalizeEvent({ ...topTrending, id: topTrending.event_id }) : null),
    onOpenEvent: navigation.onSelectEvent,
    onOpenEventById: navigation.openEventById,
    // Releases the anchored card before the list moves to the requested event.
    onShowInList(...args) {
      anchoredCard.release();
      showInList(...args);
    },
    onPostEvent: handlers.openPost,
    onNavigateToServices,
    onNavigateToReels,
  };
  const { onTrendingPress, onSeeAll, onTop, isAhead } = handlers;
  // Decides who offers the way to the top and the pinned journey. When the floating buttons have
  // room, the bar gets no scroll handler and a pinned count of 0, so the controls don't appear
  // twice.
  const hasFloatingButtons = hasRoomForFloatingButtons(space);
  const openJourney = () => void navigation.openJourney(journey.pinned);

  // The outer view is what useRevealSection and onLayout work with. The retryKey changes with the
  // list's revision and on reaching or leaving the top, for example from "3 true" to "3 false".
  // The viewer's own stories don't count as new. The side column is mounted, and its code
  // requested, just when the layout has a place for it.
  return (
    <ScreenContainer background={<LiquidBackground intensity={0.9} />}>
      <View ref={containerRef} style={styles.room} onLayout={onLayout}>
        <StripsContext
          value={{
            stripProps: { section, people },
            feed,
            trending: { rows: trending.rows, onPress: onTrendingPress, onSeeAll },
            isAtTop: scrolled.isAtTop,
            isAhead,
            retryKey: `${list.revision} ${scrolled.isAtTop}`,
          }}
        >
          <FeedContext value={{ userId, handlers, space }}>
            <ColumnWidthContext value={space.width}>
              <FeedBar
                feed={feed}
                section={section}
                space={space}
                isOverCards={!scrolled.isAtTop}
                isScrollingDown={scrolled.isScrollingDown}
                hasNewStories={people?.stories.some(({ id, unseen }) => unseen > 0 && id !== userId)}
                onScrollToTop={scrolled.isFarDown && !hasFloatingButtons ? onTop : undefined}
                pinned={hasFloatingButtons ? 0 : journey.pinned.length}
                onOpenJourney={openJourney}
              />
              <FeedList
                ref={scroller}
                feed={feed}
                rows={rows}
                layout={layout}
                space={space}
                keepsScrollPosition={scrolled.isInCards}
                onScroll={handlers.onScroll}
                listHandlers={anchoredCard.listHandlers}
                header={
                  <FeedHeader
                    feed={feed}
                    space={space}
                    layout={layout}
                    onToggleLayout={handlers.onToggleLayout}
                    onRoulette={handlers.openRoulette}
                    onPathMap={() => openScreen('pathMap', {})}
                  />
                }
                empty={<FeedPlaceholder feed={feed} onPostEvent={handlers.openPost} />}
              />
            </ColumnWidthContext>
            {space.side !== null && <Lazy load={loadSideColumn} props={{ left: space.side }} />}
          </FeedContext>
        </StripsContext>
        <FloatingFeedButtons
          isVisible={hasFloatingButtons}
          isBelowSideColumn={space.side !== null}
          isScrolledFar={scrolled.isFarDown}
          pinned={journey.pinned.length}
          onScrollToTop={onTop}
          onOpenJourney={openJourney}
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
    </ScreenContainer>
  );
}

/**
 * Fills the container, so that onLayout reports the whole room the feed has.
 */
const styles = StyleSheet.create({
  room: { flex: 1 },
});
