import { StyleSheet, View } from 'react-native';
import { useRead } from '../../data/kit/useRead';
import { CHECKIN_BADGES, computeStreak, computeUnlocked, readCheckIns } from '../../data/progress/doorStreak';
import type { OwnSection } from '../../shell/slots';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { InlineError } from '../../ui/InlineError';
import { Rail } from '../../ui/Rail';
import { Skeleton } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { Panel } from '../Panel';

const iconOf = (weeks: number) => (weeks >= 10 ? '⚡' : weeks >= 5 ? '👑' : weeks >= 3 ? '🔥' : '📅');

/**
 * The weeks in a row in which a door let the signed-in person in, and the badges that this earned. Touch Downs have a
 * streak of their own.
 */
export default function StreakBadges({ userId, turn }: OwnSection) {
  const roles = useRoles();
  const { state, value: checkIns, reload } = useRead(userId, () => readCheckIns(userId), String(turn));
  if (!checkIns) {
    return state === 'error' ? (
      <InlineError title="Check-in streak unavailable" onRetry={reload} />
    ) : (
      <Skeleton height={96} radius={RADIUS.card} />
    );
  }
  if (checkIns.length === 0) return <FirstNight />;

  const streak = computeStreak(checkIns);
  const badges = computeUnlocked(checkIns, streak);
  const earned = badges.filter(({ unlocked }) => unlocked);
  const next = badges.find(({ unlocked }) => !unlocked);
  const isHot = streak >= 3;
  return (
    <Panel style={isHot && { borderColor: roles.tintLine, borderTopColor: roles.tintLine }}>
      <View style={styles.head}>
        <Text style={styles.sign} aria-hidden>
          {iconOf(streak)}
        </Text>
        <View style={styles.words}>
          <Text variant="title" color="primaryInk" accessibilityRole="text">
            {streak}-week door streak
          </Text>
          <Text variant="caption">
            {checkIns.length} event{checkIns.length === 1 ? '' : 's'} attended total
          </Text>
        </View>
        {next && (
          <View
            accessible
            role="img"
            aria-label={`Next badge: ${next.label}. ${next.desc}`}
            style={[styles.next, { borderLeftColor: roles.line }]}
          >
            <Text style={styles.nextSign}>{next.icon}</Text>
            <Text variant="caption">Next</Text>
          </View>
        )}
      </View>
      {earned.length > 0 && (
        <>
          <Text variant="over" style={styles.group}>
            Badges earned
          </Text>
          <Rail isStill label="Badges earned" bleed={SPACING.md}>
            {earned.map(({ id, icon, label, desc }) => (
              <View key={id} style={[styles.badge, { backgroundColor: roles.fill }]}>
                <Text style={styles.badgeSign} aria-hidden>
                  {icon}
                </Text>
                <View style={styles.words}>
                  <Text variant="label" color="primaryInk" numberOfLines={1}>
                    {label}
                  </Text>
                  <Text variant="small" numberOfLines={3} style={styles.light}>
                    {desc}
                  </Text>
                </View>
              </View>
            ))}
          </Rail>
        </>
      )}
    </Panel>
  );
}

function FirstNight() {
  const [first] = CHECKIN_BADGES;
  return (
    <Panel>
      <View style={styles.head}>
        <Text style={styles.sign} aria-hidden>
          {first.icon}
        </Text>
        <View style={styles.words}>
          <Text variant="row">Your first ticket at a door starts a streak</Text>
          <Text variant="caption">Show it there, and its first badge is yours.</Text>
        </View>
      </View>
    </Panel>
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACING.md },
  sign: { fontSize: 40, lineHeight: 48 },
  words: { flex: 1, minWidth: 0 },
  next: { alignItems: 'center', paddingLeft: SPACING.md, borderLeftWidth: 1 },
  nextSign: { fontSize: 22, lineHeight: 28 },
  group: { marginTop: SPACING.sm },
  badge: {
    width: 152,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    padding: ROW_GAP,
    borderRadius: RADIUS.input,
  },
  light: { fontWeight: '500' },
  badgeSign: { fontSize: 28, lineHeight: 34 },
});
