import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useKeyed } from '../core/store/keyed';
import { EventCard } from '../eventkit/card/EventCard';
import type { CardEvent } from '../eventkit/card/props';
import { useEvent, useFollows, useMarks } from '../eventkit/eventStore';
import { SlotRows } from '../shell/SlotRows';
import { GUTTER } from '../theme';
import { FadeInView } from '../ui/motion/FadeInView';
import { MotionView } from '../ui/motion/MotionView';
import { usePressScale } from '../ui/motion/usePressScale';
import { cardState } from './cardState';
import { useFeedShared } from './feedContext';

/** The first cards come one after the other; those met on scrolling are simply there. */
const STEPS = 5;
const STEP_MS = 60;

/** One event in the list. It follows its own event, so that a change elsewhere leaves it alone. */
export function FeedRow({ event: listed, index }: { event: CardEvent; index: number }) {
  const { userId, handlers, space, ways } = useFeedShared();
  const event = useEvent(listed);
  const marks = useMarks(event.id);
  const state = useKeyed(cardState, event.id);
  const isFollowing = useFollows(event.author_id);
  const [place] = useState(index);
  const press = usePressScale();

  const card = (
    <MotionView style={press.style}>
      <EventCard
        {...handlers}
        {...marks}
        {...state}
        event={event}
        userId={userId}
        isFollowing={isFollowing}
        onCardPressIn={press.pressIn}
        onCardPressOut={press.pressOut}
      />
    </MotionView>
  );
  const frame = [styles.row, { width: space.width, marginLeft: space.left }];
  return (
    <>
      {place < STEPS ? (
        <FadeInView delay={place * STEP_MS} style={frame}>
          {card}
        </FadeInView>
      ) : (
        <View style={frame}>{card}</View>
      )}
      <SlotRows host="feedAfterCard" given={{ ...ways, index }} />
    </>
  );
}

const styles = StyleSheet.create({ row: { paddingBottom: GUTTER } });
