import { StyleSheet, View } from 'react-native';
import { SecurityService } from '../../core/backend/security';
import { TAMSEL_URL } from '../../core/settings/settings';
import { Carpools, type LiftClubOffer } from '../../data/events/night/carpools';
import { useRead } from '../../data/kit/useRead';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import type { EventSlotProps } from '../../shell/slots';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { timeLabel } from './carpoolText';
import { FreeSeatsBadge } from './FreeSeatsBadge';

/** Offers with free seats from the partner service Tamsel, which also handles the booking. */
export default function TamselLiftsSection({ event }: EventSlotProps) {
  const colors = useColors();
  const { value: lifts, reload } = useRead(event.id, () => Carpools.fetchTamsel(event.id));
  useEventBroadcasts(event.id, 'lifts', reload);
  if (!lifts?.length) return null;
  const ink = colors.ink(colors.success);
  return (
    <View role="region" aria-label="Tamsel Lift Offers" style={styles.section}>
      <View style={styles.head}>
        <Icon name="home" size={18} color={ink} />
        <Text variant="heading" color={ink}>
          Tamsel Lift Offers ({lifts.length})
        </Text>
      </View>
      {lifts.map((lift) => (
        <TamselLiftCard key={lift.id} lift={lift} />
      ))}
    </View>
  );
}

function TamselLiftCard({ lift }: { lift: LiftClubOffer }) {
  const colors = useColors();
  const ink = colors.ink(colors.success);
  const { driver_name, origin, destination, departure_time, price_per_seat, currency } = lift;
  const price = price_per_seat ? `${currency || 'ZAR'} ${price_per_seat}/seat` : '';
  return (
    <View
      role="article"
      aria-label={`Lift of ${driver_name || 'Tamsel Driver'}`}
      style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.edge }]}
    >
      <View style={styles.line}>
        <Avatar name={driver_name || 'Tamsel Driver'} size={40} />
        <View style={styles.words}>
          <View style={styles.name}>
            <Text variant="row" numberOfLines={1} style={styles.shrink}>
              {driver_name || 'Tamsel Driver'}
            </Text>
            <Icon name="home" size={12} color={ink} />
            <Text variant="small" color={ink}>
              Via The Tamsel
            </Text>
          </View>
          <Text variant="label" color={ink} numberOfLines={1}>
            {[origin, destination].filter(Boolean).join(' → ')}
          </Text>
        </View>
        <FreeSeatsBadge
          left={lift.available_seats}
          total={lift.total_seats}
          isFull={false}
          color={colors.success}
        />
      </View>
      {!!(departure_time || price) && (
        <View style={styles.facts}>
          {[timeLabel(departure_time), price].filter(Boolean).map((fact) => (
            <View key={fact} style={[styles.fact, { backgroundColor: colors.fill }]}>
              <Text variant="label">{fact}</Text>
            </View>
          ))}
        </View>
      )}
      {TAMSEL_URL ? (
        <Button
          kind="secondary"
          icon="external-link"
          iconAt="end"
          label="Book via The Tamsel app"
          wide
          onPress={() => void SecurityService.safeOpenURL(TAMSEL_URL)}
        />
      ) : (
        <Text variant="caption">Book via The Tamsel app</Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  section: { gap: ROW_GAP },
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  card: { borderWidth: 1, borderRadius: RADIUS.glass, padding: SPACING.md, gap: ROW_GAP },
  line: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  words: { flex: 1, minWidth: 0, gap: 2 },
  name: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  shrink: { flexShrink: 1 },
  facts: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  fact: { minHeight: 28, borderRadius: 14, paddingHorizontal: 12, justifyContent: 'center' },
});
