/*
 * A strip of bobbing pills, one for each reaction on offer, that the viewer switches on and off.
 * useToggles holds the counts and the viewer's own marks, and useEventNews feeds newer counts into
 * it. A tap goes from the pill through react to toggle, which answers whether the change was
 * stored; only then is the event's card brought up to date. A newly given reaction also sets off
 * ReactionFX.
 */
import { memo, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useSteady } from '../../core/hooks/useSteady';
import { tell } from '../../core/tell';
import { shortCount } from '../../core/text/shortCount';
import { EventReactions as Reactions } from '../../data/events/eventReactions';
import { useToggles } from '../../data/kit/useToggles';
import { eventStore } from '../../eventkit/eventStore';
import { readOwnMarks } from '../../eventkit/reads';
import { useEventNews } from '../../eventkit/useEventNews';
import type { EventSection } from '../../shell/slots';
import { GUTTER, SPACING, useRoles } from '../../theme';
import { ReactionFX } from '../../ui/effects/ReactionFX';
import { animated } from '../../ui/motion/animated';
import { swinging } from '../../ui/motion/loop';
import { MotionView } from '../../ui/motion/MotionView';
import { PressableScale } from '../../ui/PressableScale';
import { REACTION_LIST, type Reaction } from '../../ui/reactions';
import { Text } from '../../ui/Text';
import { useReducedMotion } from '../../ui/useReducedMotion';

/**
 * The pills stand in this order.
 */
const EVENT_REACTION_KEYS = ['fire', 'heart', 'hype', 'gem', 'star', 'laugh', 'magic', 'crown'];
/**
 * A key that REACTION_LIST doesn't have becomes an empty array, which flatMap drops, so each entry
 * left has its emoji and label.
 */
const OFFERED = EVENT_REACTION_KEYS.flatMap(
  (key) => REACTION_LIST.find((reaction) => reaction.key === key) ?? [],
);

/**
 * How far a pill rises. The strip's content is padded by the same amount above and below, and a
 * negative margin takes it back: the ScrollView has room for the movement, and the section grows
 * no taller.
 */
const BOB = 5;

/** Each out of step with its neighbour. */
const BOBS = OFFERED.map((_, at) =>
  animated({
    frames: { from: { transform: [{ translateY: 0 }] }, to: { transform: [{ translateY: -BOB }] } },
    animationDuration: 1400 + 90 * at,
    ...swinging,
  }),
);

/** What people feel about the event: any number of the eight, each counted. */
export default function EventReactions({ event: { id }, userId }: EventSection) {
  // The time goes along so that the same reaction, taken back and given again, is a new trigger;
  // the key alone would be unchanged.
  const [last, setLast] = useState({ key: '', at: 0 });
  const { isReading, reload, take, isOn, count, toggle } = useToggles({
    subject: `${id} ${userId}`,
    read: () => Reactions.fetchCounts(id),
    // react turns guests away before it calls toggle, so a tap that gets here has a user id.
    write: (key, on) => (on ? Reactions.add : Reactions.remove)(id, userId ?? '', key),
  });
  // Only counts is replaced; the viewer's own marks in known stay as they are.
  useEventNews(id, 'reactions', reload, (counts) => take((known) => ({ ...known, counts })));
  const { react } = useSteady({
    react(key: string) {
      if (!userId) return tell('Sign in to react', 'info');
      // Asked before toggle changes the answer: it decides both whether the effect plays and how
      // the card learns of the tap.
      const isNew = !isOn(key);
      // Doesn't wait for the write, so the effect starts with the tap even if storing fails later.
      if (isNew) setLast({ key, at: Date.now() });
      // A reaction just given is the latest, so the store can be told directly. After one was
      // taken back, nothing here says which of the remaining ones was last, so the viewer's marks
      // are read again. If nothing was stored, the card is left alone.
      void toggle(key).then((isStored) => {
        if (!isStored) return;
        // The event's card shows the last of them.
        if (isNew) eventStore.learnMarks(id, { userReaction: key }, Date.now());
        else void readOwnMarks([id], userId);
      });
    },
  });
  return (
    <View role="group" aria-label="Reactions" aria-busy={isReading} style={styles.section}>
      <Text variant="over">Reactions</Text>
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        style={styles.strip}
        contentContainerStyle={styles.pills}
      >
        {OFFERED.map((reaction, at) => (
          <ReactionPill
            key={reaction.key}
            reaction={reaction}
            at={at}
            total={count(reaction.key)}
            isMine={isOn(reaction.key)}
            isWaiting={isReading}
            onPress={react}
          />
        ))}
      </ScrollView>
      <ReactionFX reactionKey={last.key} trigger={last.at} />
    </View>
  );
}

interface PillProps {
  reaction: Reaction;
  /**
   * Index into BOBS, which is built from OFFERED and so has an entry for each pill: at 2 gives
   * 1400 + 90 * 2 = 1580 ms for one swing.
   */
  at: number;
  total: number;
  isMine: boolean;
  /** Nobody knows yet who has reacted how: it keeps its room, so that what stands below doesn't move under a finger. */
  isWaiting: boolean;
  /**
   * Takes the key, so that all pills can share one function; a closure made for each pill in every
   * render would defeat memo.
   */
  onPress: (key: string) => void;
}

/** Drawn by itself: in a full house one number after the other changes. */
const ReactionPill = memo(({ reaction, at, total, isMine, isWaiting, onPress }: PillProps) => {
  const { key, emoji, label } = reaction;
  const roles = useRoles();
  // With reduced motion the style below is false, and the pill stands still.
  const still = useReducedMotion();
  const ink = isMine ? 'primaryInk' : 'muted';
  // At 0 no number is drawn: the pill is a bare circle 44 wide without side padding, and its
  // spoken label is the name alone. At 12 the pill widens, and the label ends in ", 12".
  return (
    <MotionView style={!still && BOBS[at]}>
      <PressableScale
        accessibilityLabel={total ? `${label}, ${total}` : label}
        accessibilityState={{ selected: isMine }}
        haptic="light"
        disabled={isWaiting}
        onPress={() => onPress(key)}
        style={[
          styles.pill,
          isWaiting && styles.waiting,
          total === 0 && styles.bare,
          isMine
            ? { backgroundColor: roles.soft(roles.primary), borderColor: roles.primary }
            : { backgroundColor: roles.fill, borderColor: 'transparent' },
        ]}
      >
        <Text aria-hidden style={styles.emoji}>
          {emoji}
        </Text>
        {total > 0 && (
          <Text variant="row" color={ink}>
            {shortCount(total).replace('K', 'k')}
          </Text>
        )}
      </PressableScale>
    </MotionView>
  );
});

/**
 * The side margin and the side padding cancel out as well: pills start in line with the heading
 * but scroll right to the edge. A radius of 22 is half the least height, which makes the ends
 * round.
 */
const styles = StyleSheet.create({
  section: { gap: SPACING.sm },
  // To the screen's edge, with room for those that bob.
  strip: { flexGrow: 0, marginHorizontal: -GUTTER, marginVertical: -BOB },
  pills: { gap: SPACING.sm, paddingHorizontal: GUTTER, paddingVertical: BOB },
  pill: {
    minWidth: 44,
    minHeight: 44,
    borderRadius: 22,
    borderWidth: 2,
    paddingHorizontal: 14,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 7,
  },
  bare: { width: 44, paddingHorizontal: 0 },
  waiting: { opacity: 0.4 },
  emoji: { fontSize: 18, lineHeight: 24 },
});
