import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import type { CarpoolOffer } from '../../data/events/night/carpools';
import { ReportButton } from '../../eventkit/ReportButton';
import { alpha, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { timeLabel } from './carpoolText';
import { contactActionFor } from './contactActionFor';
import { FreeSeatsBadge } from './FreeSeatsBadge';
import { SeatStatusText } from './SeatStatusText';
import { driverNameOf } from './useCarpools';

interface Props {
  offer: CarpoolOffer;
  /** Own carpools use the full width; others are shown side by side. */
  isWide: boolean;
  hasDeparted: boolean;
  onRequest: () => Promise<void>;
  onManage: () => void;
}

/** Carpool offer. The return time is the most prominent, since it matters most at night. */
export function CarpoolOfferCard({ offer, isWide, hasDeparted, onRequest, onManage }: Props) {
  const colors = useColors();
  const { profiles, seats_available, seats_taken, my_request_status, note } = offer;
  const name = driverNameOf(offer);
  const isDriver = !!profiles?.is_mine;
  const isFull = seats_taken >= seats_available;
  const isPassenger = my_request_status === 'accepted';
  const contactAction = contactActionFor(profiles);
  const [isRequesting, startRequesting, endRequesting] = useBusy();
  const requestSeat = async () => {
    if (!startRequesting()) return;
    await onRequest();
    endRequesting();
  };

  const face = (
    <Avatar
      name={name}
      url={profiles?.avatar_url}
      size={isWide ? 40 : 36}
      onPress={contactAction?.open}
      accessibilityLabel={contactAction?.label}
    />
  );
  const badge = (
    <FreeSeatsBadge
      left={Math.max(0, seats_available - seats_taken)}
      total={seats_available}
      isFull={isFull}
    />
  );
  const reportButton = !isDriver && (
    <View style={styles.report}>
      <ReportButton kind="lift" id={offer.id} subject={`lift of ${name}`} />
    </View>
  );
  const driver = (
    <View style={isWide && styles.beside}>
      <View style={styles.name}>
        {/* Not focusable: the profile picture next to it has the same action. */}
        <Text
          variant="row"
          numberOfLines={1}
          {...({ tabIndex: -1 } as object)}
          onPress={contactAction?.open}
          style={styles.space}
        >
          @{name}
        </Text>
        {!isWide && reportButton}
      </View>
      <DepartureInfo offer={offer} isSingleLine={isWide} />
    </View>
  );
  const returnTripText = offer.return_trip && (
    <Text numberOfLines={1} style={isWide ? styles.backWide : styles.back}>
      {offer.return_time ? `Back ${timeLabel(offer.return_time)}` : 'Return trip'}
    </Text>
  );
  return (
    <View
      role="article"
      aria-label={`Lift of ${name}`}
      style={[
        styles.card,
        !isWide && styles.narrow,
        {
          backgroundColor: colors.surface,
          borderColor: isPassenger ? alpha(colors.success, 0.42) : colors.edge,
        },
      ]}
    >
      <View style={styles.line}>
        {face}
        {isWide ? driver : <View style={styles.space} />}
        {!isWide && badge}
        {isWide && isPassenger && <SeatStatusText status="accepted" />}
      </View>
      {!isWide && driver}
      {isWide ? (
        <View style={styles.line}>
          <View style={styles.space}>{returnTripText}</View>
          {badge}
          {reportButton}
        </View>
      ) : (
        returnTripText
      )}
      {!!note && (
        <Text variant="caption" numberOfLines={isWide ? undefined : 2}>
          {note}
        </Text>
      )}
      {!isWide && <View style={styles.space} />}
      {isDriver ? (
        <Button
          kind="secondary"
          icon="settings"
          label="Manage"
          accessibilityLabel="Manage, your lift"
          wide
          onPress={onManage}
        />
      ) : isPassenger ? null : my_request_status || isFull || hasDeparted ? (
        <SeatStatusText status={my_request_status} unavailableText={hasDeparted ? 'Has left' : 'Full'} />
      ) : (
        <Button
          kind="soft"
          label="Request Seat"
          accessibilityLabel={`Request Seat from ${name}`}
          wide
          busy={isRequesting}
          onPress={() => void requestSeat()}
          style={styles.request}
        />
      )}
    </View>
  );
}

/** Place and time of departure. The viewer's own carpool shows them in full. */
function DepartureInfo({ offer, isSingleLine }: { offer: CarpoolOffer; isSingleLine: boolean }) {
  const { departure_area, departure_time } = offer;
  const time = timeLabel(departure_time);
  if (isSingleLine)
    return <Text variant="caption">{[departure_area, time].filter(Boolean).join(' · ')}</Text>;
  return (
    <View style={styles.departure}>
      <Text variant="caption" numberOfLines={1} style={styles.area}>
        {departure_area}
      </Text>
      {!!time && (
        <Text variant="caption" numberOfLines={1} style={styles.time}>
          {`\u00a0· ${time}`}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: RADIUS.glass, padding: SPACING.md, gap: SPACING.sm },
  narrow: { width: 170, padding: ROW_GAP },
  line: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  beside: { flex: 1, minWidth: 0 },
  departure: { flexDirection: 'row' },
  area: { flexShrink: 1 },
  time: { flexShrink: 0 },
  name: { flexDirection: 'row', alignItems: 'center' },
  // Aligns the icon with the end of the text.
  report: { marginVertical: -4, marginRight: -6 },
  space: { flex: 1 },
  backWide: { fontSize: 20, lineHeight: 28, fontWeight: '900' },
  back: { fontSize: 15, lineHeight: 20, fontWeight: '800' },
  request: { paddingHorizontal: 0 },
});
