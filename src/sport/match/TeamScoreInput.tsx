/*
 * Shows one team's score between a minus and a plus button, and swaps the number for a text field
 * when it is tapped. The score belongs to the parent: buttons and typing both report differences
 * through `onAddPoints`, and the new value comes back as `score`. The local `input` holds only the
 * text being typed, with null meaning that the field is closed.
 */
import { useState } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';
import type { SportMatch } from '../../data/sport/matches';
import { Crest } from '../../eventkit/matchCard/Crest';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface TeamScoreInputProps {
  name: string;
  team: SportMatch['home_team'];
  /**
   * Typed text is turned into a difference against this value, so it has to include the changes
   * reported before.
   */
  score: number;
  /**
   * Receives the change, not the new total, and it can be negative or zero.
   */
  onAddPoints: (points: number) => void;
}

/**
 * Score input of one team. The plus button is nearest to the thumb, and high scores like 187 runs can be
 * typed.
 */
export function TeamScoreInput({ name, team, score, onAddPoints }: TeamScoreInputProps) {
  const colors = useColors();
  /** Keeps the text while typing, even if another scorer changes the score. */
  const [input, setInput] = useState<string | null>(null);
  // Closes the field first, so the number shown after a press is the score and not leftover text.
  const addPoints = (more: number) => {
    setInput(null);
    onAddPoints(more);
  };
  // Three characters or more get the smaller font: 99 stays at 80, 187 drops to 56.
  const number = [styles.score, String(score).length > 2 && { fontSize: 56 }];
  // Minus is disabled at 0, so the button can't take the score below zero. Tapping a score of 0
  // opens an empty field with "0" as the placeholder, so the first digit needs no deletion.
  return (
    <View role="group" aria-label={name} style={[styles.side, { backgroundColor: colors.fill }]}>
      <Crest team={team ?? { name }} size={48} />
      <Text variant="row" center numberOfLines={2} style={styles.name}>
        {name}
      </Text>
      <PressableScale
        accessibilityLabel={`One less for ${name}`}
        disabled={score === 0}
        onPress={() => addPoints(-1)}
        style={[styles.button, styles.less, { backgroundColor: colors.fill, opacity: score === 0 ? 0.4 : 1 }]}
      >
        <Icon name="minus" size={26} />
      </PressableScale>
      {input !== null ? (
        <TextInput
          autoFocus
          selectTextOnFocus
          aria-label={`Score of ${name}`}
          value={input}
          placeholder="0"
          placeholderTextColor={colors.muted}
          keyboardType="number-pad"
          maxLength={4}
          allowFontScaling={false}
          onChangeText={(text) => {
            // "2.5" counts as 2. Keep the point in the field, or the next digit would make it 25.
            setInput(text.replace(/[^\d.,]/g, ''));
            // Each keystroke sends the step from the current score. Typing 187 over 12 sends -11
            // for "1", +17 for "18" and +169 for "187", which adds up to +175. An emptied field
            // counts as 0 and takes the whole score away.
            onAddPoints((Number.parseInt(text, 10) || 0) - score);
          }}
          onBlur={() => setInput(null)}
          style={[number, styles.typed, { color: colors.text }]}
        />
      ) : (
        <PressableScale
          aria-live="polite"
          accessibilityLabel={`${score}, type the score of ${name}`}
          onPress={() => setInput(score ? String(score) : '')}
          style={styles.stretched}
        >
          <Text variant="number" center allowFontScaling={false} numberOfLines={1} style={number}>
            {score}
          </Text>
        </PressableScale>
      )}
      <PressableScale
        accessibilityLabel={`One more for ${name}`}
        haptic="medium"
        onPress={() => addPoints(1)}
        style={[styles.button, styles.more, { backgroundColor: colors.tint }]}
      >
        <Icon name="plus" size={40} color="primaryInk" />
      </PressableScale>
    </View>
  );
}

/**
 * `typed` has the same height, 88, as the line height of `score`, which keeps the layout steady
 * when the number turns into a field. It has to follow `score` in the style array to clear that
 * line height.
 */
const styles = StyleSheet.create({
  side: {
    flex: 1,
    minWidth: 0,
    alignItems: 'center',
    gap: SPACING.xs,
    padding: 6,
    paddingTop: SPACING.md,
    borderRadius: RADIUS.card,
  },
  name: { minHeight: 40, paddingHorizontal: SPACING.xs, textAlignVertical: 'center' },
  button: {
    alignSelf: 'stretch',
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.glass,
  },
  less: { height: 56 },
  more: { height: 88 },
  score: { fontSize: 80, lineHeight: 88, fontWeight: '900', letterSpacing: -2 },
  stretched: { alignSelf: 'stretch' },
  typed: {
    alignSelf: 'stretch',
    width: '100%',
    height: 88,
    lineHeight: undefined,
    padding: 0,
    textAlign: 'center',
  },
});
