import { StyleSheet, View } from 'react-native';
import type { ProfileSlotProps } from '../../shell/slots';
import { GUTTER, RADIUS, SPACING } from '../../theme';
import { InlineError } from '../../ui/InlineError';
import { Rail } from '../../ui/Rail';
import { Skeleton } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { BadgeCard } from './BadgeCard';
import { BadgeToast } from './BadgeToast';
import { BADGE_CATALOGUE } from './badgeCatalogue';
import { sortEarnedFirst } from './badgeRules';
import { OnFirstVisible } from './OnFirstVisible';
import { useBadges } from './useBadges';

/** All badges, earned ones first. */
export default function AchievementBadges({ userId, refreshKey }: ProfileSlotProps) {
  const { earned, retry, unseen, onSeen, announced, endAnnouncement } = useBadges(userId, refreshKey);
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
        <Rail hasNoButtons label="Achievements" bleed={GUTTER}>
          {sortEarnedFirst(earned).map((badge) => (
            <BadgeCard key={badge.id} badge={badge} isEarned={earned.includes(badge.id)} />
          ))}
        </Rail>
      ) : retry ? (
        <InlineError title="Achievements unavailable" onRetry={retry} />
      ) : (
        <Skeleton height={136} radius={RADIUS.glass} />
      )}
      {unseen && <OnFirstVisible key={unseen} onSeen={onSeen} />}
      {announced && <BadgeToast key={announced.id} badge={announced} onEnd={endAnnouncement} />}
    </View>
  );
}

const styles = StyleSheet.create({
  strip: { gap: SPACING.sm },
  title: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between', minHeight: 24 },
  count: { fontWeight: '900' },
});
