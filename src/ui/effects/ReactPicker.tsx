/*
 * Shows a bar of reaction buttons that springs open when it mounts and plays an effect when one is
 * pressed. A press travels from an orb to `react`, which stores the key and time for the effect
 * and then hands the key to the owner. The highlight follows the `userReaction` prop and not this
 * local state, so it changes only when the owner passes a new value.
 */
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated';
import { SPACING, spring, useColors } from '../../theme';
import { REACTION_LIST, type Reaction } from '../reactions';
import { ReactionFX } from './ReactionFX';
import { ReactionOrb } from './ReactionOrb';

/**
 * A key that `REACTION_LIST` lacks is dropped, so the bar gets shorter instead of failing. The
 * order here is the order on screen.
 */
const PICKER_REACTIONS = ['fire', 'heart', 'hype', 'gem', 'star', 'laugh', 'magic', 'crown']
  .map((key) => REACTION_LIST.find((reaction) => reaction.key === key))
  .filter((reaction): reaction is Reaction => !!reaction);

const OPEN_SPRING = spring({ tension: 80, friction: 12 });

export type ReactPickerProps = {
  visible: boolean;
  onReact: (key: string) => void;
  userReaction?: string | null;
  /**
   * A reaction missing from this record counts as 1. Without the record no number is shown.
   */
  counts?: Readonly<Record<string, number>>;
  /** False stops the bobbing animation. */
  idle?: boolean;
};

/** A bar of reactions. The selected one triggers an animation. */
export function ReactPicker({ visible, ...rest }: ReactPickerProps) {
  // Hiding the bar unmounts it, so each opening replays the spring and starts with trigger 0,
  // which keeps the last effect from playing again.
  return visible ? <ReactionBar {...rest} /> : null;
}

function ReactionBar({ onReact, userReaction, counts, idle = true }: Omit<ReactPickerProps, 'visible'>) {
  const colors = useColors();
  const [last, setLast] = useState({ key: '', trigger: 0 });
  const open = useSharedValue(0);
  useEffect(() => {
    open.set(withSpring(1, OPEN_SPRING));
  }, []);
  // Halfway, at 0.5, the bar has half its height and opacity and sits 5 above its place. The
  // opacity is capped because a spring can pass 1.
  const expandStyle = useAnimatedStyle(() => ({
    opacity: Math.min(open.get(), 1),
    transform: [{ translateY: -10 * (1 - open.get()) }, { scaleY: open.get() }],
  }));

  const react = (key: string) => {
    // The time makes the trigger differ between presses, so pressing the same reaction again
    // replays its effect.
    setLast({ key, trigger: Date.now() });
    onReact(key);
  };

  return (
    <Animated.View
      role="group"
      aria-label="Reactions"
      style={[styles.bar, { backgroundColor: colors.surface, borderColor: colors.line }, expandStyle]}
    >
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={styles.row}
      >
        {PICKER_REACTIONS.map((reaction, index) => (
          <ReactionOrb
            key={reaction.key}
            reaction={reaction}
            index={index}
            isActive={reaction.key === userReaction}
            count={counts && (counts[reaction.key] ?? 1)}
            onPress={react}
            idle={idle}
          />
        ))}
      </ScrollView>
      <ReactionFX reactionKey={last.key} trigger={last.trigger} />
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  bar: { borderTopWidth: 1 },
  // All eight reactions fit on the narrowest phone.
  row: { flexGrow: 1, gap: 2, paddingHorizontal: SPACING.sm, paddingVertical: 8 },
});
