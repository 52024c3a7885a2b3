import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { grouped } from '../../core/text/grouped';
import { untilText } from '../../eventkit/eventText';
import { SPACING, useRoles } from '../../theme';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';
import { realnessScore } from '../realness';
import type { OfPage } from '../useEventPage';
import { useCame } from './useCame';

const ON_NOW = 'On now';

/** While it runs: how many are there, until when, and what that says about it. */
export function LiveLine({ page }: OfPage) {
  const roles = useRoles();
  const { event, here } = page;
  const came = useCame(page);
  const { tier, label } = realnessScore({ vibes: event.vibe_count, going: event.going, here: came });
  const until = useNow((now) => untilText(event, now));
  // Nobody tells the door that they leave: where it counts, those who touched down are only a few of the people inside.
  const isByDoor = !!came && came > (event.touchdown_count ?? 0);
  const present = isByDoor ? `${grouped(came)} came` : here ? `${grouped(here)} here now` : ON_NOW;
  return (
    <View style={styles.line}>
      <StatusDot size={10} />
      <Text variant="row" color={roles.ink(roles.success)} numberOfLines={1}>
        {present}
      </Text>
      {came !== undefined && (tier === 'real' || tier === 'hyped') && (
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
