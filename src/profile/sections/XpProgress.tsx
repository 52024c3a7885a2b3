/*
 * Combines the XP and the daily streak of the user's own profile row in one block. Level,
 * percentage and missing XP are all computed from the XP, while the streak goes to its own badge.
 * Each half appears only if its number is above zero.
 */
import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { RADIUS, ROW_GAP, useColors } from '../../theme';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';
import { useOwnProfileRow } from '../page/useOwnProfileRow';
import { StreakBadge } from './StreakBadge';
import { xpProgressOf } from './xpProgressOf';

/** The user's XP level and daily streak. */
export default function XpProgress() {
  const colors = useColors();
  const row = useOwnProfileRow();
  // A missing row or field counts as 0, so nothing is drawn while there is no row, instead of an
  // empty bar.
  const xp = row?.xp ?? 0;
  const streak = row?.current_streak ?? 0;
  // If a level began at 300 XP and the next at 600, 450 XP would give 50 per cent and 150 to go.
  // At the highest level toNext is 0, which hides the text about the next level.
  const { level, percent, toNext } = xpProgressOf(xp);
  if (!xp && !streak) return null;
  return (
    <View style={[styles.progress, { borderBottomColor: colors.line }]}>
      {xp > 0 && (
        <>
          <View style={styles.line}>
            <View style={[styles.level, { backgroundColor: colors.tint }]}>
              <Text variant="label" color="primaryInk">
                LVL {level}
              </Text>
            </View>
            <Text variant="row" style={styles.title}>
              XP Progress
            </Text>
            <Text variant="caption" style={styles.figure}>
              {groupThousands(xp)} XP
            </Text>
          </View>
          <ProgressBar
            value={percent / 100}
            label={`Level ${level}, ${percent}% done`}
            color={colors.accent}
          />
        </>
      )}
      <View style={styles.line}>
        {streak > 0 && <StreakBadge streak={streak} />}
        {xp > 0 && toNext > 0 && (
          <Text variant="caption" style={styles.next}>
            {groupThousands(toNext)} XP to Level {level + 1}
          </Text>
        )}
      </View>
    </View>
  );
}

/**
 * The automatic left margin pushes the missing XP to the right edge, with or without a streak
 * badge before it.
 */
const styles = StyleSheet.create({
  progress: { gap: 8, paddingBottom: ROW_GAP, borderBottomWidth: 1 },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10 },
  level: { minHeight: 24, justifyContent: 'center', paddingHorizontal: 8, borderRadius: RADIUS.badge },
  title: { flex: 1, minWidth: 0 },
  figure: { fontVariant: ['tabular-nums'] },
  next: { marginLeft: 'auto' },
});
