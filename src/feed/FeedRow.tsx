import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useKeyed } from '../core/store/keyed';
import { EventCard } from '../eventkit/card/EventCard';
import type { CardEvent, EventCardProps } from '../eventkit/card/props';
import { useEvent, useFollows, useMarks } from '../eventkit/eventStore';
import { GUTTER } from '../theme';
import { Late } from '../ui/lateCode';
import { FadeInView } from '../ui/motion/FadeInView';
import { MotionView } from '../ui/motion/MotionView';
import { usePressScale } from '../ui/motion/usePressScale';
import { cardState } from './cardState';
import { useFeedShared, useStrips } from './feedContext';
import { TOP_LINE_ROOM, TopLine } from './TopLine';

/** The first cards come one after the other; those met on scrolling are simply there. */
const STEPS = 5;
const STEP_MS = 60;
/** The first card's picture is never lower: the host's column beside a poster needs this height. */
const LEAST_PICTURE = 240;
/** The row of hidden events with the air above it. */
const HIDDEN_ROOM = 72;

const hiddenByAge = () => import('./HiddenByAge');

/** One event in the list. It follows its own event, so that a change elsewhere leaves it alone. */
export function FeedRow({ event, index }: { event: CardEvent; index: number }) {
  const { space } = useFeedShared();
  const [place] = useState(index);
  const frame = [styles.row, { width: space.width, marginLeft: space.left }];
  const card = <Card event={event} />;
  return place < STEPS ? (
    <FadeInView delay={place * STEP_MS} style={frame}>
      {card}
    </FadeInView>
  ) : (
    <View style={frame}>{card}</View>
  );
}

/** The first event stands whole, below the top line, which takes its room from the picture. */
export function FirstRow({ event }: { event: CardEvent }) {
  const { space } = useFeedShared();
  const [topLine, setTopLine] = useState<string | null>(null);
  const { feed } = useStrips();
  const { hiddenSoon, userId } = feed;
  // A row that comes later doesn't change the card.
  const [hasRoom] = useState(!!hiddenSoon);
  const taken = (topLine ? TOP_LINE_ROOM : 0) + (hasRoom ? HIDDEN_ROOM : 0);
  const fit = space.first === null ? undefined : { height: space.first - taken, picture: LEAST_PICTURE };
  return (
    <View style={[styles.row, { width: space.width, marginLeft: space.left }]}>
      <TopLine leading={topLine} onLead={setTopLine} />
      <Card event={event} fit={fit} />
      {!!hiddenSoon && (
        <View style={styles.hidden}>
          <Late load={hiddenByAge} given={{ soon: hiddenSoon, isGuest: !userId }} />
        </View>
      )}
    </View>
  );
}

function Card({ event: listed, fit }: Pick<EventCardProps, 'event' | 'fit'>) {
  const { userId, handlers } = useFeedShared();
  const event = useEvent(listed);
  const marks = useMarks(event.id);
  const state = useKeyed(cardState, event.id);
  const isFollowing = useFollows(event.author_id);
  const press = usePressScale();
  return (
    <MotionView style={press.style}>
      <EventCard
        {...handlers}
        {...marks}
        {...state}
        event={event}
        fit={fit}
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
  hidden: { minHeight: HIDDEN_ROOM, paddingTop: GUTTER },
});
