/*
 * Draws a score as a level name, a progress bar and a point total, with a caption on what the next
 * level takes. All figures are derived from the score on each render, so the component keeps no
 * state.
 */
import { StyleSheet, View } from 'react-native';
import { groupThousands, pluralize } from '../../core/text/numbers';
import { getVibeLevel, nextUnlocks } from '../../data/progress/levels';
import { ROW_GAP, SPACING } from '../../theme';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';

/** Progress of the Voru Score to the next level. */
export function VibeLevel({ score }: { score: number }) {
  // `progress` is on a scale of 0 to 100: it is divided by 100 for the bar and rounded for the
  // spoken label. Without a `next` level, the label says "max level" and the caption is left out.
  const { name, next, toNext, progress } = getVibeLevel(score);
  const powers = nextUnlocks(score).length;
  const unlocks = powers && ` · unlocks ${powers} new ${powers === 1 ? 'power' : 'powers'}`;
  return (
    <View style={styles.level}>
      <View style={styles.line}>
        <Text variant="row">{name}</Text>
        <ProgressBar
          value={progress / 100}
          label={`Voru level progress: ${pluralize(score, 'point')}, ${Math.round(progress)}% to ${next ?? 'max level'}`}
          style={styles.bar}
        />
        <Text variant="row" color="primaryInk" style={styles.figure}>
          {groupThousands(score)} pts
        </Text>
      </View>
      {!!next && (
        <Text variant="caption">
          {groupThousands(toNext)} more to {next}
          {unlocks}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  level: { gap: SPACING.xs },
  // The bar wraps to its own line at large font sizes.
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: ROW_GAP },
  bar: { alignSelf: 'center', flexGrow: 1, flexBasis: 80 },
  figure: { fontVariant: ['tabular-nums'] },
});
