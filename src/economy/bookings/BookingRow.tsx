import { StyleSheet, View } from 'react-native';
import { shortDate } from '../../core/time/dates';
import { localDay } from '../../core/time/time';
import type { ServiceBooking } from '../../data/economy/escrowService';
import { useIsOffline } from '../../device/network/useIsOffline';
import { useCurrency } from '../../device/useCurrency';
import { ReportButton } from '../../eventkit/ReportButton';
import { openProfile } from '../../shell/screens';
import { alpha, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { BookingDetails } from './BookingDetails';
import { bookingPriceText, bookingStatusText, needsAction } from './bookingText';

const INCOMING_COLOR = '#10b981';
const OUTGOING_COLOR = '#3b82f6';
const PENDING_COLOR = '#f59e0b';

interface Props {
  booking: ServiceBooking;
  userId: string;
  busy?: boolean;
  onRelease: () => void;
  onDispute: () => void;
  onReview: () => void;
}

/** Row of a booking, for its client or provider. Bookings that need an action show more details. */
export function BookingRow({ booking, userId, busy = false, onRelease, onDispute, onReview }: Props) {
  const colors = useColors();
  const isOffline = useIsOffline();
  const { status, service_type, created_at, provider, client } = booking;
  const isIncoming = booking.provider_id === userId;
  const partner = isIncoming ? client : provider;
  const color = isIncoming ? INCOMING_COLOR : OUTGOING_COLOR;
  const isInEscrow = status === 'escrow_held';
  const prefix = isIncoming ? '+' : '-';
  const isUnpaid = status === 'unpaid';
  const price = bookingPriceText(booking, useCurrency().format);
  // After a block the provider's name is missing, but the client can still mark the job as done, so that the
  // provider is paid.
  const canRelease = isInEscrow && !isIncoming && !!booking.provider_id;
  // The client typed these texts, so the provider can report them.
  const report = isIncoming && (
    <ReportButton kind="booking" id={booking.id} subject="what was typed for this booking" />
  );
  return (
    <View
      role="article"
      aria-label={`${service_type ?? 'Service'}, ${price}, ${bookingStatusText(status).toLowerCase()}`}
      style={
        needsAction(booking)
          ? [styles.card, { backgroundColor: colors.surface, borderColor: colors.edge }]
          : [styles.settled, { borderBottomColor: colors.line }]
      }
    >
      <View style={styles.line}>
        <View aria-hidden style={[styles.sign, { backgroundColor: alpha(color, 0.2) }]}>
          <Icon
            name={isIncoming ? 'arrow-down-left' : 'arrow-up-right'}
            size={18}
            color={colors.ink(color)}
          />
        </View>
        <View style={styles.text}>
          <Text variant="row" numberOfLines={1} style={styles.title}>
            {(service_type || 'Service').toUpperCase()}
          </Text>
          <Text variant="caption" numberOfLines={2}>
            {isIncoming ? 'from ' : 'to '}
            {partner ? (
              <Text
                variant="caption"
                color="primaryInk"
                role="link"
                onPress={() => openProfile(partner.id, partner)}
                style={styles.name}
              >
                @{partner.username}
              </Text>
            ) : (
              'somebody you can’t reach here'
            )}
            {` · ${shortDate(localDay(new Date(created_at)))}`}
          </Text>
        </View>
        <View style={styles.money}>
          <Text
            variant="number"
            color={isUnpaid ? 'muted' : isIncoming ? colors.ink(INCOMING_COLOR) : 'text'}
          >
            {isUnpaid ? price : `${prefix} ${price}`}
          </Text>
          <Text variant="over" color={colors.ink(status === 'completed' ? INCOMING_COLOR : PENDING_COLOR)}>
            {bookingStatusText(status)}
          </Text>
        </View>
      </View>
      {needsAction(booking) && <BookingDetails job={booking} />}
      {status === 'disputed' && (
        <View style={styles.line}>
          {report}
          <Text variant="caption" style={styles.text}>
            Support decides.
          </Text>
        </View>
      )}
      {canRelease && !provider && (
        <Text variant="caption">If the job isn’t done yet, look for somebody else and open a dispute.</Text>
      )}
      {isInEscrow && (
        <View style={styles.line}>
          {canRelease ? (
            <Button
              kind="soft"
              color={INCOMING_COLOR}
              label="Job done ✓"
              busy={busy}
              disabled={isOffline}
              onPress={onRelease}
              style={styles.release}
            />
          ) : (
            <View style={styles.release}>{report}</View>
          )}
          <Button
            kind="soft"
            color={colors.danger}
            label="Dispute"
            disabled={busy || isOffline}
            onPress={onDispute}
            style={styles.dispute}
          />
        </View>
      )}
      {status === 'completed' && !isIncoming && !booking.is_reviewed && !!booking.provider_id && (
        <Button
          kind="ghost"
          icon="star"
          label="Review"
          accessibilityLabel={provider ? `Review, @${provider.username}` : 'Review'}
          disabled={isOffline}
          onPress={onReview}
          style={styles.review}
        />
      )}
      {isInEscrow && isOffline && <Text variant="caption">You need a connection for this.</Text>}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: RADIUS.glass, padding: SPACING.md, gap: ROW_GAP },
  settled: { paddingVertical: ROW_GAP, borderBottomWidth: 1 },
  line: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  sign: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1, minWidth: 0 },
  title: { fontWeight: '800' },
  name: { fontWeight: '700' },
  money: { alignItems: 'flex-end', flexShrink: 0 },
  review: { alignSelf: 'flex-end' },
  release: { flex: 1.6 },
  dispute: { flex: 1 },
});
