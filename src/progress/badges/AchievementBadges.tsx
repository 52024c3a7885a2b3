import { StyleSheet, View } from 'react-native';
import type { OwnSection } from '../../shell/slots';
import { GUTTER, RADIUS, SPACING } from '../../theme';
import { InlineError } from '../../ui/InlineError';
import { Rail } from '../../ui/Rail';
import { Skeleton } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { BadgeCard } from './BadgeCard';
import { BadgeToast } from './BadgeToast';
import { BADGE_CATALOGUE } from './catalogue';
import { inOrder } from './rules';
import { useBadges } from './useBadges';
import { WhenSeen } from './WhenSeen';

/** All badges there are, those that the signed-in person has earned first. */
export default function AchievementBadges({ userId, turn }: OwnSection) {
  const { earned, retry, unseen, onSeen, announced, endAnnouncement } = useBadges(userId, turn);
  const count = BADGE_CATALOGUE.filter(({ id }) => earned?.includes(id)).length;
  return (
    <View style={styles.strip}>
      <View style={styles.title}>
        <Text variant="over" role="heading">
          ACHIEVEMENTS
        </Text>
        {earned && (
          <Text variant="caption" aria-label={`${count} of ${BADGE_CATALOGUE.length} earned`}>
            <Text variant="row" style={styles.count}>
              {count}
            </Text>
            {` of ${BADGE_CATALOGUE.length}`}
          </Text>
        )}
      </View>
      {earned ? (
        <Rail isStill label="Achievements" bleed={GUTTER}>
          {inOrder(earned).map((badge) => (
            <BadgeCard key={badge.id} badge={badge} isEarned={earned.includes(badge.id)} />
          ))}
        </Rail>
      ) : retry ? (
        <InlineError title="Achievements unavailable" onRetry={retry} />
      ) : (
        <Skeleton height={136} radius={RADIUS.glass} />
      )}
      {unseen && <WhenSeen key={unseen} onSeen={onSeen} />}
      {announced && <BadgeToast key={announced.id} badge={announced} onEnd={endAnnouncement} />}
    </View>
  );
}

const styles = StyleSheet.create({
  strip: { gap: SPACING.sm },
  title: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between', minHeight: 24 },
  count: { fontWeight: '900' },
});
