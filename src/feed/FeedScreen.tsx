import type { FlashListRef } from '@shopify/flash-list';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSteady } from '../core/hooks/useSteady';
import { normalizeEvent } from '../data/events/normalizeEvent';
import { haptics, RichHaptics } from '../device/haptics';
import { ShakeDetector } from '../device/shakeDetector';
import type { CardSection } from '../eventkit/card/props';
import { useGuestTap } from '../eventkit/useGuestTap';
import { openDoor, openReport, openSignIn } from '../shell/doors';
import { useAuth } from '../shell/session/useAuth';
import type { FeedSection } from '../shell/slots';
import type { TabProps } from '../shell/tabs';
import { ColumnWidth } from '../ui/Column';
import { fetchPart, Late } from '../ui/lateCode';
import { LiquidBackground } from '../ui/motion/LiquidBackground';
import { backStack } from '../ui/overlay/backStack';
import { Page } from '../ui/Page';
import { cardState } from './cardState';
import type { Row } from './drawRow';
import { FeedBar } from './FeedBar';
import { FeedButtons } from './FeedButtons';
import { FeedEmpty } from './FeedEmpty';
import { FeedHeader } from './FeedHeader';
import { FeedList } from './FeedList';
import { type FeedOverlay, FeedOverlays } from './FeedOverlays';
import { FeedContext, StripsContext } from './feedContext';
import { hasRoomBeside } from './feedSpace';
import { useFeedPeople } from './people';
import { feedRows } from './rows';
import { stripsFor } from './strips';
import { useCardActions } from './useCardActions';
import { useFeed } from './useFeed';
import { useFeedDoors } from './useFeedDoors';
import { useFeedLayout } from './useFeedLayout';
import { useFeedRoom } from './useFeedRoom';
import { useForMembers } from './useForMembers';
import { useHeldCard } from './useHeldCard';
import { useJourney } from './useJourney';
import { useKeptPlace } from './useKeptPlace';
import { useLikesAhead } from './useLikesAhead';
import { useScrolled } from './useScrolled';
import { useSectionReveal } from './useSectionReveal';
import { useShowInList } from './useShowInList';
import { useTaps } from './useTaps';

const SHAKE_PAUSE_MS = 4000;
/** A strip that begins this little above the view's lower edge has not been read yet. */
const AT_EDGE = 40;

/** Only wide windows have room for it. */
const feedAside = () => import('./FeedAside');

/** The first tab: what's on, and who is going. */
export default function FeedScreen(props: TabProps['feed']) {
  const { onNavigateToServices, onNavigateToReels } = props;
  const scroller = useRef<FlashListRef<Row>>(null);
  const { scrolled, onScroll, beginAtTop } = useScrolled(scroller);
  const { room, space, onLayout } = useFeedRoom(scrolled.isAtTop);
  const [overlay, setOverlay] = useState<FeedOverlay | null>(null);
  const { room: view, expect, reveal } = useSectionReveal(scroller);

  const { user } = useAuth();
  const userId = user?.id ?? null;
  const isBackAtTap = useRef(false);
  const guest = useGuestTap(userId, (isAtTap) => {
    isBackAtTap.current = isAtTap;
    if (!isAtTap) scroller.current?.scrollToTop({ animated: false });
  });
  const feed = useFeed(props.refreshKey, () => isBackAtTap.current);
  const { shown, list, trending } = feed;
  const { layout, toggle } = useFeedLayout();
  useLikesAhead(shown);
  const journey = useJourney(userId);
  const doors = useFeedDoors(feed, props);
  const actions = useCardActions(userId, journey);

  const people = useFeedPeople(userId, shown.length > 0, list.busy === 'asked');
  const strips = stripsFor(feed.filter, feed.text, userId, space.side !== null);
  const fetchStrips = useEffectEvent(() => {
    for (const { load } of strips) fetchPart(load).catch(() => {});
  });
  useEffect(() => {
    if (people) fetchStrips();
  }, [people]);
  const rows = feedRows(shown, strips, {
    isGrid: layout === 'grid',
    isWhole: !list.hasMore,
    late: list.late,
  });
  useKeptPlace(scroller, rows, scrolled.isInCards);

  const showInList = useShowInList(scroller, rows, room.height, doors.openEventById);
  const heldCard = useHeldCard(scroller, userId, feed.filter);
  const forMembers = useForMembers(userId, guest, heldCard);
  const taps = useTaps({
    feed,
    open: doors.onSelectEvent,
    vibe: forMembers(actions.onVibe),
    showRing: (anchor) => setOverlay({ kind: 'ring', anchor }),
  });

  const handlers = useSteady({
    ...doors,
    ...actions,
    ...taps,
    openPost: forMembers(
      () => doors.openPost(),
      () => handlers.openForm(),
    ),
    onVibe: forMembers(actions.onVibe),
    onBookmark: forMembers(actions.onBookmark),
    onReact: forMembers(actions.onReact),
    onRsvpEvent: forMembers(doors.onRsvpEvent, doors.openAnswer),
    onReportTarget: forMembers(doors.onReportTarget, ({ id, type }) => openReport(type, id)),
    onAuthRequired: forMembers((_eventId?: string) => void openSignIn()),
    onSetReactorsEvent: (eventId: string) => setOverlay({ kind: 'reactors', eventId }),
    onToggleSection(eventId: string, section: CardSection) {
      const { openSection } = cardState.get(eventId);
      const next = openSection === section ? null : section;
      expect(next && eventId);
      heldCard.letGo();
      cardState.change(eventId, { openSection: next });
    },
    onSectionShown: reveal,
    onShake() {
      const event = shown[Math.floor(Math.random() * shown.length)];
      // Whoever dances with a conversation open, or scans tickets, has not asked for it.
      if (!event || backStack.size) return;
      void RichHaptics.heavy();
      doors.onSelectEvent(event);
    },
    onScroll(event: Parameters<typeof onScroll>[0]) {
      onScroll(event);
      heldCard.onScroll(event);
    },
    onToggleLayout() {
      toggle();
      // The other list begins at its top, and says nothing about it.
      beginAtTop();
    },
    onTrendingPress: (row: { event_id: string }) => doors.openEventById(row.event_id),
    onSeeAll: () => setOverlay({ kind: 'trending' }),
    onTop() {
      haptics.light();
      heldCard.letGo();
      scroller.current?.scrollToTop({ animated: true });
    },
    isAhead(rowKey: string) {
      const list = scroller.current;
      const place = list?.getLayout(rows.findIndex(({ key }) => key === rowKey));
      if (!list || !place) return false;
      const top = list.getFirstItemOffset() + place.y - list.getAbsoluteLastScrollOffset();
      return top > room.height - AT_EDGE;
    },
  });
  useEffect(() => {
    ShakeDetector.start(handlers.onShake, SHAKE_PAUSE_MS);
    return ShakeDetector.stop;
  }, [handlers]);

  // "Upcoming" reads the trending rows alone.
  const [leader] = trending.rows;
  const section: FeedSection = {
    userId,
    events: list.events,
    topEvent: trending.events[0] ?? (leader ? normalizeEvent({ ...leader, id: leader.event_id }) : null),
    onOpenEvent: doors.onSelectEvent,
    onOpenEventById: doors.openEventById,
    onShowInList(...given) {
      heldCard.letGo();
      showInList(...given);
    },
    onPostEvent: handlers.openPost,
    onNavigateToServices,
    onNavigateToReels,
  };
  const { onTrendingPress, onSeeAll, onTop, isAhead } = handlers;
  const isBeside = hasRoomBeside(space);
  const onJourney = () => void doors.openJourney(journey.pinned);

  return (
    <Page background={<LiquidBackground intensity={0.9} />}>
      <View ref={view} style={styles.room} onLayout={onLayout}>
        <StripsContext
          value={{
            given: { section, people },
            feed,
            trending: { rows: trending.rows, onPress: onTrendingPress, onSeeAll },
            isAtTop: scrolled.isAtTop,
            isAhead,
            turn: `${list.turn} ${scrolled.isAtTop}`,
          }}
        >
          <FeedContext value={{ userId, handlers, space }}>
            <ColumnWidth value={space.width}>
              <FeedBar
                feed={feed}
                section={section}
                space={space}
                isOverCards={!scrolled.isAtTop}
                isAway={scrolled.isReading}
                hasNews={people?.stories.some(({ id, unseen }) => unseen > 0 && id !== userId)}
                onTop={scrolled.isFarDown && !isBeside ? onTop : undefined}
                pinned={isBeside ? 0 : journey.pinned.length}
                onJourney={onJourney}
              />
              <FeedList
                ref={scroller}
                feed={feed}
                rows={rows}
                layout={layout}
                space={space}
                holdsPlace={scrolled.isInCards}
                onScroll={handlers.onScroll}
                listening={heldCard.listening}
                header={
                  <FeedHeader
                    feed={feed}
                    space={space}
                    layout={layout}
                    onToggleLayout={handlers.onToggleLayout}
                    onRoulette={handlers.openRoulette}
                    onPathMap={() => openDoor('pathMap', {})}
                  />
                }
                empty={<FeedEmpty feed={feed} onPost={handlers.openPost} />}
              />
            </ColumnWidth>
            {space.side !== null && <Late load={feedAside} given={{ left: space.side }} />}
          </FeedContext>
        </StripsContext>
        <FeedButtons
          isBeside={isBeside}
          isUnderColumn={space.side !== null}
          isFarDown={scrolled.isFarDown}
          pinned={journey.pinned.length}
          onTop={onTop}
          onJourney={onJourney}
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

const styles = StyleSheet.create({
  room: { flex: 1 },
});
