import { StyleSheet, View } from 'react-native';
import { grouped } from '../../core/text/grouped';
import { alpha, SPACING, useRoles } from '../../theme';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';

interface ResultsBarProps {
  answer: string;
  votes: number;
  /** How many people answered. */
  total: number;
  /** Nothing was answered more often. */
  isLeading: boolean;
}

/** One answer, and how many of those who answered gave it. */
export function ResultsBar({ answer, votes, total, isLeading }: ResultsBarProps) {
  const roles = useRoles();
  const share = total > 0 ? votes / total : 0;
  const percent = `${Math.round(share * 100)}%`;
  return (
    <View style={styles.bar}>
      <View style={styles.line}>
        <Text variant="row" numberOfLines={1} style={styles.answer}>
          {answer}
        </Text>
        <Text variant="row" style={styles.figures}>
          {grouped(votes)}
          <Text color="muted">{` · ${percent}`}</Text>
        </Text>
      </View>
      <ProgressBar
        label={answer}
        value={share}
        color={isLeading ? roles.primary : alpha(roles.primary, 0.55)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { gap: 6 },
  line: { flexDirection: 'row', gap: SPACING.sm },
  answer: { flex: 1, minWidth: 0 },
  figures: { fontVariant: ['tabular-nums'] },
});
