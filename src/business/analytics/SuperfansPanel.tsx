/*
 * Shows a host's repeat attendees as a ranked list for a chosen period. The selected period and
 * the user id form the key of one `useRead` call, whose state drives `ListStates` and whose value
 * feeds both the caption and the rows. `rewardText` turns the two counts of that value into the
 * caption, which is left out when both are zero.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { type FanPeriod, getHostSuperfans, type SuperfanRanking } from '../../data/events/night/superfans';
import { useRead } from '../../data/kit/useRead';
import { RADIUS, SPACING, useColors } from '../../theme';
import { ListStates } from '../../ui/ListStates';
import { SegmentedControl } from '../../ui/SegmentedControl';
import { Text } from '../../ui/Text';
import { FanRow } from './FanRow';
import { PanelHeader } from './PanelHeader';

/**
 * Base colour of the panel; the caption's background and text are both derived from it through the
 * theme.
 */
const GOLD = '#f59e0b';
const PERIODS: { key: FanPeriod; label: string }[] = [
  { key: 'month', label: 'This Month' },
  { key: 'year', label: 'This Year' },
  { key: 'all', label: 'All Time' },
];

/** Returns "2 superfans · 1 true fan worth rewarding."; empty if there are none. */
function rewardText({ superfans, trueFans }: SuperfanRanking) {
  // A zero count becomes `false` and is filtered out, so 0 superfans and 1 true fan give "1 true
  // fan worth rewarding." without a stray separator.
  const rewardParts = [
    superfans > 0 && `${superfans} superfan${superfans === 1 ? '' : 's'}`,
    trueFans > 0 && `${trueFans} true fan${trueFans === 1 ? '' : 's'}`,
  ].filter(Boolean);
  return rewardParts.length ? `${rewardParts.join(' · ')} worth rewarding.` : '';
}

/** Ranks the most frequent attendees. Check-ins made in ghost or incognito mode don't count. */
export function SuperfansPanel({ userId, refreshes }: { userId: string; refreshes: number }) {
  const colors = useColors();
  const [period, setPeriod] = useState<FanPeriod>('all');
  // The period is part of the key, so each period counts as a separate read. `refreshes` is passed
  // apart from the key: it changes when the user pulls to refresh, while the key stays the same.
  const { state, value, reload } = useRead(
    `${userId} ${period}`,
    () => getHostSuperfans(userId, { period }),
    String(refreshes),
  );
  // Stays undefined until a ranking has arrived, because `rewardText` destructures its argument.
  const summary = value && rewardText(value);
  // The `!!` conditions matter: React Native doesn't accept a bare string or number outside
  // `Text`, and `''` or `0` would otherwise be rendered. Ranks are the array position plus one, so
  // they rely on the order in which the fans were delivered.
  return (
    <View style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.edge }]}>
      <PanelHeader
        icon="award"
        color={GOLD}
        badge="Your Superfans"
        title="Who Keeps Coming Back"
        text="The people who actually show up at your Zuzez, most-loyal first. Treat them special — they're your real growth engine."
      />
      <SegmentedControl label="Period" items={PERIODS} value={period} onChange={setPeriod} />
      <ListStates
        state={state}
        label="Superfans"
        onRetry={reload}
        empty="No check-ins in this window yet. Once people Touch Down at your Zuzez, your top fans rank here."
      >
        {!!summary && (
          <Text
            variant="caption"
            color={colors.softInk(GOLD)}
            style={[styles.summary, { backgroundColor: colors.soft(GOLD) }]}
          >
            {`⭐ ${summary}`}
          </Text>
        )}
        {!!value?.fans.length && (
          <View role="list" aria-label="Superfans" style={styles.fans}>
            {value.fans.map((fan, index) => (
              <FanRow key={fan.userId} fan={fan} rank={index + 1} />
            ))}
          </View>
        )}
      </ListStates>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: SPACING.md, borderWidth: 1, borderRadius: RADIUS.glass, padding: SPACING.md },
  summary: { borderRadius: RADIUS.input, padding: 10, overflow: 'hidden' },
  fans: { gap: SPACING.sm },
});
