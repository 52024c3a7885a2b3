import { StyleSheet, View } from 'react-native';
import { pluralize } from '../../core/text/numbers';
import type { FanTier, Superfan } from '../../data/events/night/superfans';
import { openProfile } from '../../shell/screens';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PersonRow } from '../../ui/PersonRow';
import { Text } from '../../ui/Text';

const TIER_COLORS: Record<FanTier, string> = {
  superfan: '#f59e0b',
  true_fan: '#a78bfa',
  regular: '#06b6d4',
  newcomer: '#64748b',
};

/** Row of a frequent attendee, with a suggestion of how to thank them when a reward is due. */
export function FanRow({ fan, rank }: { fan: Superfan; rank: number }) {
  const colors = useColors();
  const { userId, username, avatar_url, events, checkins, sharePct, tier, fidelity, loyalty } = fan;
  const color = TIER_COLORS[tier];
  return (
    <View role="listitem" style={styles.fan}>
      <View style={styles.person}>
        <Text variant="row" color="muted" center style={styles.rank}>
          {rank}
        </Text>
        <PersonRow
          avatar={{ name: username ?? '?', url: avatar_url, size: 40 }}
          title={username ? `@${username}` : 'A Raroz'}
          caption={[
            pluralize(events, 'event'),
            pluralize(checkins, 'Touch Down'),
            sharePct > 0 && `${sharePct}% of your Zuzez`,
          ]
            .filter(Boolean)
            .join(' · ')}
          captionLines={2}
          onPress={username ? () => openProfile(userId, { id: userId, username, avatar_url }) : undefined}
          style={styles.row}
        >
          <View style={styles.loyalty}>
            <Text
              variant="small"
              color={colors.softInk(color)}
              style={[styles.tier, { backgroundColor: colors.soft(color) }]}
            >
              {`${fan.tierEmoji} ${fan.tierLabel}`}
            </Text>
            {fidelity > 0 && (
              <Text variant="small" color={colors.ink(color)}>
                {`${loyalty.emoji} ${loyalty.label} · fidelity ${fidelity}`}
              </Text>
            )}
          </View>
        </PersonRow>
      </View>
      {fan.dueForReward && (
        <View style={[styles.thanks, { backgroundColor: colors.soft(color) }]}>
          <Icon name="gift" size={15} color={colors.softInk(color)} />
          <Text variant="caption" color="text" numberOfLines={2} style={styles.words}>
            {fan.suggestion}
          </Text>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  fan: { gap: SPACING.sm, paddingVertical: SPACING.xs },
  person: { minHeight: 58, flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  rank: { width: 18 },
  row: { flex: 1, minWidth: 0 },
  loyalty: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 6 },
  tier: { borderRadius: 6, paddingHorizontal: 6, paddingVertical: 1, overflow: 'hidden', flexShrink: 0 },
  thanks: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    borderRadius: RADIUS.input,
    padding: 10,
  },
  words: { flex: 1, minWidth: 0 },
});
