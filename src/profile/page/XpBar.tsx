/*
 * Shows an XP total as a level badge, a progress bar and the XP left to the next level. The
 * arithmetic is done by xpProgress, and this component only lays out its result.
 */
import { StyleSheet, View } from 'react-native';
import { grouped } from '../../core/text/grouped';
import { RADIUS, useRoles } from '../../theme';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';
import { xpProgress } from './xp';

export function XpBar({ xp }: { xp: number }) {
  const roles = useRoles();
  // Level n starts at (n - 1)² × 50 XP. So 120 XP is level 2, which runs from 50 to 200: 70 of 150
  // is 47 percent, with 80 XP to go. At level 100 `toNext` is 0, which hides the last line.
  const { level, percent, toNext } = xpProgress(xp);
  return (
    <View style={styles.bar}>
      <View style={styles.line}>
        <View style={[styles.level, { backgroundColor: roles.tint }]}>
          <Text variant="label" color="primaryInk">
            LVL {level}
          </Text>
        </View>
        <Text variant="row" style={styles.title}>
          XP Progress
        </Text>
        <Text variant="caption" style={styles.figure}>
          {grouped(xp)} XP
        </Text>
      </View>
      <ProgressBar value={percent / 100} label={`Level ${level}, ${percent}% done`} color={roles.accent} />
      {toNext > 0 && (
        <Text variant="caption" style={styles.next}>
          {toNext} XP to Level {level + 1}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { gap: 8 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  level: { minHeight: 24, justifyContent: 'center', paddingHorizontal: 8, borderRadius: RADIUS.badge },
  title: { flex: 1, minWidth: 0 },
  figure: { fontVariant: ['tabular-nums'] },
  next: { textAlign: 'right' },
});
