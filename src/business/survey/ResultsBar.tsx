/*
 * Draws one survey option as a line with its votes and percentage above a progress bar. The share
 * is computed once and feeds both the text and the bar, so they can't disagree.
 */
import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { alpha, SPACING, useColors } from '../../theme';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';

interface ResultsBarProps {
  option: string;
  votes: number;
  /** Number of respondents. */
  total: number;
  /** No other option has more votes. */
  isLeading: boolean;
}

/** An option with its share of the responses. */
export function ResultsBar({ option, votes, total, isLeading }: ResultsBarProps) {
  const colors = useColors();
  // Without respondents the share is 0 instead of a division by zero. The divisor is people, not
  // votes: 3 votes from 4 respondents give 0.75 and "75%". If people can pick several options, the
  // shares can add up to more than 100%.
  const share = total > 0 ? votes / total : 0;
  const percent = `${Math.round(share * 100)}%`;
  return (
    <View style={styles.bar}>
      <View style={styles.line}>
        <Text variant="row" numberOfLines={1} style={styles.answer}>
          {option}
        </Text>
        <Text variant="row" style={styles.figures}>
          {groupThousands(votes)}
          <Text color="muted">{` · ${percent}`}</Text>
        </Text>
      </View>
      <ProgressBar
        label={option}
        value={share}
        color={isLeading ? colors.primary : alpha(colors.primary, 0.55)}
      />
    </View>
  );
}

/**
 * The answer may shrink below its text width, so a long option is cut off and leaves room for the
 * figures.
 */
const styles = StyleSheet.create({
  bar: { gap: 6 },
  line: { flexDirection: 'row', gap: SPACING.sm },
  answer: { flex: 1, minWidth: 0 },
  figures: { fontVariant: ['tabular-nums'] },
});
