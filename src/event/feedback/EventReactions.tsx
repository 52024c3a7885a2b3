import { memo, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useStableHandlers } from '../../core/hooks/useStableHandlers';
import { shortCount } from '../../core/text/shortCount';
import { showToast } from '../../core/toast';
import { ReactionManager as Reactions } from '../../data/events/reactionManager';
import { useToggles } from '../../data/kit/useToggles';
import { refreshViewerStatuses } from '../../eventkit/eventReads';
import { eventStore } from '../../eventkit/eventStore';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import type { EventSlotProps } from '../../shell/slots';
import { GUTTER, SPACING, useColors } from '../../theme';
import { ReactionFX } from '../../ui/effects/ReactionFX';
import { animationStyle } from '../../ui/motion/animationStyle';
import { alternatingLoop } from '../../ui/motion/loop';
import { MotionView } from '../../ui/motion/MotionView';
import { PressableScale } from '../../ui/PressableScale';
import { REACTION_LIST, type Reaction } from '../../ui/reactions';
import { Text } from '../../ui/Text';
import { useReducedMotion } from '../../ui/useReducedMotion';

const EVENT_REACTION_KEYS = ['fire', 'heart', 'hype', 'gem', 'star', 'laugh', 'magic', 'crown'];
const EVENT_REACTION_OPTIONS = EVENT_REACTION_KEYS.flatMap(
  (key) => REACTION_LIST.find((reaction) => reaction.key === key) ?? [],
);

const BOB_HEIGHT = 5;

/** Each emoji has its own animation duration, so that they don't move in sync. */
const BOB_ANIMATIONS = EVENT_REACTION_OPTIONS.map((_, index) =>
  animationStyle({
    frames: { from: { transform: [{ translateY: 0 }] }, to: { transform: [{ translateY: -BOB_HEIGHT }] } },
    animationDuration: 1400 + 90 * index,
    ...alternatingLoop,
  }),
);

/** Shows the emoji reactions to an event with their counts. A user can choose several. */
export default function EventReactions({ event: { id }, userId }: EventSlotProps) {
  const [lastReaction, setLastReaction] = useState({ key: '', at: 0 });
  const { isReading, reload, applyUpdate, isOn, count, toggle } = useToggles({
    subject: `${id} ${userId}`,
    read: () => Reactions.fetchCounts(id),
    write: (key, isAdded) => (isAdded ? Reactions.add : Reactions.remove)(id, userId ?? '', key),
  });
  useEventBroadcasts(id, 'reactions', reload, (counts) => applyUpdate((current) => ({ ...current, counts })));
  const { react } = useStableHandlers({
    react(key: string) {
      if (!userId) return showToast('Sign in to react', 'info');
      const isNew = !isOn(key);
      if (isNew) setLastReaction({ key, at: Date.now() });
      void toggle(key).then((isStored) => {
        if (!isStored) return;
        // The event card shows the latest reaction.
        if (isNew) eventStore.updateViewerStatus(id, { userReaction: key }, Date.now());
        else void refreshViewerStatuses([id], userId);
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
        {EVENT_REACTION_OPTIONS.map((reaction, index) => (
          <ReactionPill
            key={reaction.key}
            reaction={reaction}
            index={index}
            total={count(reaction.key)}
            isMine={isOn(reaction.key)}
            isLoading={isReading}
            onPress={react}
          />
        ))}
      </ScrollView>
      <ReactionFX reactionKey={lastReaction.key} trigger={lastReaction.at} />
    </View>
  );
}

interface ReactionPillProps {
  reaction: Reaction;
  index: number;
  total: number;
  isMine: boolean;
  /** True while the counts are loading. The pill keeps its size, so that the layout doesn't shift. */
  isLoading: boolean;
  onPress: (key: string) => void;
}

/** Memoized: at a busy event, the counts change one by one. */
const ReactionPill = memo(({ reaction, index, total, isMine, isLoading, onPress }: ReactionPillProps) => {
  const { key, emoji, label } = reaction;
  const colors = useColors();
  const reducedMotion = useReducedMotion();
  const ink = isMine ? 'primaryInk' : 'muted';
  return (
    <MotionView style={!reducedMotion && BOB_ANIMATIONS[index]}>
      <PressableScale
        accessibilityLabel={total ? `${label}, ${total}` : label}
        accessibilityState={{ selected: isMine }}
        haptic="light"
        disabled={isLoading}
        onPress={() => onPress(key)}
        style={[
          styles.pill,
          isLoading && styles.waiting,
          total === 0 && styles.bare,
          isMine
            ? { backgroundColor: colors.soft(colors.primary), borderColor: colors.primary }
            : { backgroundColor: colors.fill, borderColor: 'transparent' },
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

const styles = StyleSheet.create({
  section: { gap: SPACING.sm },
  // Extends to the screen edge, with space for the bobbing emojis.
  strip: { flexGrow: 0, marginHorizontal: -GUTTER, marginVertical: -BOB_HEIGHT },
  pills: { gap: SPACING.sm, paddingHorizontal: GUTTER, paddingVertical: BOB_HEIGHT },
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
