import { StyleSheet, View } from 'react-native';
import { SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Pill } from '../../ui/Pill';
import { Text } from '../../ui/Text';
import { realnessScore } from '../realness';
import type { OfPage } from '../useEventPage';

const vibes = (count: number) => (count === 1 ? '1 Voru' : `${count} Vibes`);

/** How many vibe, are going and are there, and what that says about the event. */
export function CountPills({ page, onWho }: OfPage & { onWho: () => void }) {
  const roles = useRoles();
  const { event, here, isSoldOut, standing, hasStarted, isOver } = page;
  // Who came still counts when they have left.
  const came = Math.max(here, event.touchdown_count ?? 0);
  const verdict = realnessScore({ vibes: event.vibe_count, going: event.going, here: came });
  // Afterwards the recap has the last word.
  const isReal = verdict.tier === 'real' && !isOver;
  // Before the doors open nobody can prove anything.
  const isUnproven = verdict.tier === 'hyped' && hasStarted && !isOver;
  const ink = roles.ink(isReal ? roles.success : roles.warning);
  return (
    <View style={styles.block}>
      <View style={styles.row}>
        <Pill
          soft
          icon="zap"
          label={vibes(event.vibe_count)}
          accessibilityLabel={`${standing.isVibed ? 'Take your vibe back' : 'Voru this event'}. ${vibes(event.vibe_count)}`}
          selected={standing.isVibed}
          onPress={page.vibe}
          style={styles.pill}
        />
        <Pill icon="users" label={`${event.going} Locked In`} onPress={onWho} style={styles.pill} />
        {here > 0 && <Sign icon="map-pin" label={`${here} Here`} color={roles.success} />}
        {isSoldOut && !isOver && <Sign icon="alert-circle" label="SOLD OUT" color={roles.danger} />}
      </View>
      {(isReal || isUnproven) && (
        <View style={styles.verdict}>
          <Icon name={isReal ? 'check-circle' : 'alert-triangle'} size={16} color={ink} />
          <Text variant="label" color={ink}>
            {verdict.label}
          </Text>
        </View>
      )}
    </View>
  );
}

/** As the pills beside it, but nothing to press. */
function Sign({ icon, label, color }: { icon: string; label: string; color: string }) {
  const roles = useRoles();
  const ink = roles.ink(color);
  return (
    <View style={[styles.sign, { backgroundColor: roles.fill }]}>
      <Icon name={icon} size={16} color={ink} />
      <Text variant="label" color={ink}>
        {label}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  block: { gap: SPACING.md },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  pill: { minHeight: 40, borderRadius: 20 },
  sign: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 40,
    borderRadius: 20,
    paddingHorizontal: 14,
  },
  verdict: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
});
