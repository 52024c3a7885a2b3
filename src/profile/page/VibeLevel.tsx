import { StyleSheet, View } from 'react-native';
import { counted, grouped } from '../../core/text/grouped';
import { getVibeLevel, nextUnlocks } from '../../data/progress/levels';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';

/** Where the Voru Score stands between two levels. */
export function VibeLevel({ score }: { score: number }) {
  const { name, next, toNext, progress } = getVibeLevel(score);
  const powers = nextUnlocks(score).length;
  const unlocks = powers && ` · unlocks ${powers} new ${powers === 1 ? 'power' : 'powers'}`;
  return (
    <View style={styles.level}>
      <View style={styles.line}>
        <Text variant="row">{name}</Text>
        <Text variant="row" color="primaryInk" style={styles.figure}>
          {grouped(score)} pts
        </Text>
      </View>
      <ProgressBar
        value={progress / 100}
        label={`Voru level progress: ${counted(score, 'point')}, ${Math.round(progress)}% to ${next ?? 'max level'}`}
      />
      {!!next && (
        <Text variant="caption" style={styles.next}>
          {grouped(toNext)} more to {next}
          {unlocks}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  level: { gap: 8 },
  line: { flexDirection: 'row', justifyContent: 'space-between', alignItems: 'center' },
  figure: { fontVariant: ['tabular-nums'] },
  next: { textAlign: 'right' },
});
