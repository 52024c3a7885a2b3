/*
 * Reads a user's check-ins and derives from them a streak in weeks, the number of events, the
 * badges earned and the next one to aim for. The read decides the view: an error with a retry or a
 * placeholder while there is no value, an invitation for an empty list, otherwise the full
 * section. Streak and badges are computed from the same list at each render, so they cannot drift
 * apart.
 */
import { StyleSheet, View } from 'react-native';
import { useRead } from '../../data/kit/useRead';
import { CHECKIN_BADGES, computeStreak, computeUnlocked, readCheckIns } from '../../data/progress/doorStreak';
import type { ProfileSlotProps } from '../../shell/slots';
import { GUTTER, RADIUS, ROW_GAP, useColors } from '../../theme';
import { AchievementRow } from '../../ui/AchievementRow';
import { InlineError } from '../../ui/InlineError';
import { Rail } from '../../ui/Rail';
import { Skeleton } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { useIsTextLarge } from '../../ui/useIsTextLarge';

/**
 * Inclusive limits, tested from the top: 4 weeks still give the flame, 5 the crown, 10 the bolt.
 * Anything below 3, including 0, gets the calendar.
 */
const streakEmojiOf = (weeks: number) => (weeks >= 10 ? '⚡' : weeks >= 5 ? '👑' : weeks >= 3 ? '🔥' : '📅');

/** Consecutive weeks with an admission at a door, and their badges. Touch Downs have a separate streak. */
export default function StreakBadges({ userId, refreshKey }: ProfileSlotProps) {
  const colors = useColors();
  const isTextLarge = useIsTextLarge();
  // The value is checked before the state, so a list that is present is shown even if the state
  // says error. An empty array is truthy and passes that check, which is why it has its own one
  // further down.
  const { state, value: checkIns, reload } = useRead(userId, () => readCheckIns(userId), String(refreshKey));
  if (!checkIns) {
    return state === 'error' ? (
      <InlineError title="Check-in streak unavailable" onRetry={reload} />
    ) : (
      <Skeleton height={60} radius={RADIUS.input} />
    );
  }
  if (checkIns.length === 0) return <FirstStreakGoal />;

  const streak = computeStreak(checkIns);
  const badges = computeUnlocked(checkIns, streak);
  const earned = badges.filter(({ unlocked }) => unlocked);
  // The first locked badge in the order of the list, so that order decides what counts as next. It
  // is undefined once everything is unlocked, and the end of the row then stays empty.
  const next = badges.find(({ unlocked }) => !unlocked);
  return (
    <View style={styles.section}>
      <AchievementRow
        label="Door streak"
        emoji={streakEmojiOf(streak)}
        title={`${streak}-week door streak`}
        end={
          next && (
            <View
              accessible
              role="img"
              aria-label={`Next badge: ${next.label}. ${next.desc}`}
              style={styles.next}
            >
              <Text style={styles.nextSign}>{next.icon}</Text>
              <Text variant="caption">Next</Text>
            </View>
          )
        }
      >
        <Text variant="caption">
          {checkIns.length} event{checkIns.length === 1 ? '' : 's'} attended total
        </Text>
      </AchievementRow>
      {earned.length > 0 && (
        <>
          <Text variant="over">Badges earned</Text>
          <Rail hasNoButtons label="Badges earned" bleed={GUTTER}>
            {earned.map(({ id, icon, label, desc }) => (
              <View
                key={id}
                style={[styles.badge, isTextLarge && styles.wide, { backgroundColor: colors.fill }]}
              >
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
    </View>
  );
}

/**
 * The icon comes from the first entry of CHECKIN_BADGES, so that list must not be empty. The text
 * promises this badge for a single check-in, so the entry in front has to be the one that fits.
 */
function FirstStreakGoal() {
  const [first] = CHECKIN_BADGES;
  return (
    <AchievementRow
      label="Door streak"
      emoji={first.icon}
      title="Your first ticket at a door starts a streak"
    >
      <Text variant="caption">Show it there, and its first badge is yours.</Text>
    </AchievementRow>
  );
}

/**
 * Badges have a fixed width, so the cards in the rail are equally wide. With large text, "wide"
 * follows "badge" in the style array and raises the width from 152 to 220.
 */
const styles = StyleSheet.create({
  section: { gap: ROW_GAP },
  words: { flex: 1, minWidth: 0 },
  next: { alignItems: 'center' },
  nextSign: { fontSize: 22, lineHeight: 28 },
  badge: {
    width: 152,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    padding: ROW_GAP,
    borderRadius: RADIUS.input,
  },
  wide: { width: 220 },
  light: { fontWeight: '500' },
  badgeSign: { fontSize: 28, lineHeight: 34 },
});
