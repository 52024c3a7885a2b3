import { StyleSheet, View } from 'react-native';
import { untilText } from '../../eventkit/eventText';
import { SPACING, useRoles } from '../../theme';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';
import { realnessScore } from '../realness';
import type { OfPage } from '../useEventPage';

const ON_NOW = 'On now';

/** While it runs: how many are there, until when, and what that says about it. */
export function LiveLine({ page: { event, here } }: OfPage) {
  const roles = useRoles();
  // Who came still counts when they have left.
  const came = Math.max(here, event.touchdown_count ?? 0);
  const { tier, label } = realnessScore({ vibes: event.vibe_count, going: event.going, here: came });
  const until = untilText(event);
  return (
    <View style={styles.line}>
      <StatusDot size={10} />
      <Text variant="row" color={roles.ink(roles.success)} numberOfLines={1}>
        {here ? `${here} here now` : ON_NOW}
      </Text>
      {(tier === 'real' || tier === 'hyped') && (
        <Text variant="caption" numberOfLines={1} style={styles.verdict}>
          {label}
        </Text>
      )}
      {until !== ON_NOW && (
        <Text variant="caption" numberOfLines={1} style={styles.until}>
          {until.replace('Until', 'until')}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, minHeight: 26 },
  verdict: { flexShrink: 1 },
  until: { marginLeft: 'auto' },
});
