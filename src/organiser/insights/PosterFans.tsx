import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import type { PosterInsights } from '../../data/events/posterInsights';
import { SIGNAL_COLORS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { FanRow } from './FanRow';
import { TrendBars } from './TrendBars';

interface PosterFansProps {
  insights: PosterInsights;
  likeColor: string;
}

/** Likes over time, and the most active attendees. */
export function PosterFans({ insights, likeColor }: PosterFansProps) {
  const colors = useColors();
  const { totals, likesOverTime, topFans, realFanCount } = insights;
  return (
    <>
      {totals.likes > 0 && (
        <View style={styles.part}>
          <Text variant="over">LIKES — LAST 14 DAYS</Text>
          <TrendBars label="Likes" series={likesOverTime} color={likeColor} />
        </View>
      )}
      {topFans.length ? (
        <View>
          <View style={styles.head}>
            <Text variant="over" role="heading">
              YOUR REAL FANS
            </Text>
            {realFanCount > 0 && (
              <View style={[styles.pill, { backgroundColor: colors.soft(SIGNAL_COLORS.warning) }]}>
                <Text variant="label" color={colors.softInk(SIGNAL_COLORS.warning)}>
                  {`⭐ ${groupThousands(realFanCount)} worth rewarding`}
                </Text>
              </View>
            )}
          </View>
          {topFans.map((fan, index) => (
            <FanRow key={fan.userId} fan={fan} rank={index + 1} />
          ))}
        </View>
      ) : (
        <View style={styles.nobody}>
          <View style={[styles.disc, { backgroundColor: colors.tint }]}>
            <Icon name="users" size={26} color="primaryInk" />
          </View>
          <Text color="muted" center style={styles.words}>
            No engagement yet. As people like, react and Touch Down at this Yolv, your real fans rank here.
          </Text>
        </View>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  part: { gap: SPACING.sm },
  head: { minHeight: 28, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  pill: { height: 28, justifyContent: 'center', borderRadius: 14, paddingHorizontal: 10 },
  nobody: { alignItems: 'center', gap: SPACING.lg, paddingVertical: SPACING.xl },
  disc: { width: 64, height: 64, borderRadius: 32, alignItems: 'center', justifyContent: 'center' },
  words: { maxWidth: 250 },
});
