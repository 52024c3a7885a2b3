import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useKeyedValue } from '../core/store/keyedStore';
import { EventCard } from '../eventkit/card/EventCard';
import type { CardEvent, EventCardProps } from '../eventkit/card/props';
import { useEvent, useIsFollowingHost, useStoredViewerStatus } from '../eventkit/eventStore';
import { GUTTER } from '../theme';
import { Lazy } from '../ui/lazyComponent';
import { FadeInView } from '../ui/motion/FadeInView';
import { MotionView } from '../ui/motion/MotionView';
import { usePressScale } from '../ui/motion/usePressScale';
import { cardStateStore } from './cardStateStore';
import { useFeedContext, useStripsContext } from './feedContext';
import { TOP_LINE_SPACE, TopLine } from './TopLine';

/** Number of cards at the top that fade in one after the other. Cards below appear without an animation. */
const ANIMATED_CARDS = 5;
const ANIMATION_STEP_MS = 60;
/** Minimum height of the first card's picture, required by the host column next to a poster. */
const MIN_PICTURE_HEIGHT = 240;
/** Height of the row about hidden events, including its margin. */
const HIDDEN_EVENTS_ROW_HEIGHT = 72;

const loadHiddenByAge = () => import('./HiddenByAgeNotice');

/**
 * Shows one event card with its animations. Reads its own state, so that changes to other events don't
 * re-render it.
 */
export function FeedCardRow({ event, index }: { event: CardEvent; index: number }) {
  const { space } = useFeedContext();
  const [initialIndex] = useState(index);
  const frame = [styles.row, { width: space.width, marginLeft: space.left }];
  const card = <ConnectedEventCard event={event} />;
  return initialIndex < ANIMATED_CARDS ? (
    <FadeInView delay={initialIndex * ANIMATION_STEP_MS} style={frame}>
      {card}
    </FadeInView>
  ) : (
    <View style={frame}>{card}</View>
  );
}

/**
 * Shows the first card at full height, with the top line above it. The top line reduces the height of the
 * picture.
 */
export function FirstCardRow({ event }: { event: CardEvent }) {
  const { space } = useFeedContext();
  const [topLine, setTopLine] = useState<string | null>(null);
  const { feed } = useStripsContext();
  const { hiddenSoon, userId } = feed;
  // Fixed after the first render, so that the card doesn't change its height.
  const [reservesHiddenRow] = useState(!!hiddenSoon);
  const reservedHeight = (topLine ? TOP_LINE_SPACE : 0) + (reservesHiddenRow ? HIDDEN_EVENTS_ROW_HEIGHT : 0);
  const cardSize =
    space.first === null ? undefined : { height: space.first - reservedHeight, picture: MIN_PICTURE_HEIGHT };
  return (
    <View style={[styles.row, { width: space.width, marginLeft: space.left }]}>
      <TopLine visibleKey={topLine} onVisibleKeyChange={setTopLine} />
      <ConnectedEventCard event={event} cardSize={cardSize} />
      {!!hiddenSoon && (
        <View style={styles.hidden}>
          <Lazy load={loadHiddenByAge} props={{ soon: hiddenSoon, isSignedOut: !userId }} />
        </View>
      )}
    </View>
  );
}

function ConnectedEventCard({ event: listed, cardSize }: Pick<EventCardProps, 'event' | 'cardSize'>) {
  const { userId, handlers } = useFeedContext();
  const event = useEvent(listed);
  const viewerStatus = useStoredViewerStatus(event.id);
  const visualState = useKeyedValue(cardStateStore, event.id);
  const isFollowing = useIsFollowingHost(event.author_id);
  const press = usePressScale();
  return (
    <MotionView style={press.style}>
      <EventCard
        {...handlers}
        {...viewerStatus}
        {...visualState}
        event={event}
        cardSize={cardSize}
        userId={userId}
        isFollowing={isFollowing}
        onCardPressIn={press.pressIn}
        onCardPressOut={press.pressOut}
      />
    </MotionView>
  );
}

const styles = StyleSheet.create({
  row: { paddingBottom: GUTTER },
  hidden: { minHeight: HIDDEN_EVENTS_ROW_HEIGHT, paddingTop: GUTTER },
});
