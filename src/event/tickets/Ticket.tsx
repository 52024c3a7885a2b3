import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useNow, useToday } from '../../core/hooks/useMinute';
import type { SavedTicket as Held } from '../../data/events/door/offlineTickets';
import { ticketEventOf } from '../../data/events/door/ownTickets';
import { ticketReference } from '../../data/events/door/ticketCode';
import { isDoorClosed } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { useCurrency } from '../../device/useCurrency';
import { EventThumb } from '../../eventkit/EventThumb';
import { useEvent, useStoredViewerStatus } from '../../eventkit/eventStore';
import { venueAndCityOf } from '../../eventkit/eventText';
import { useAgeRefusal } from '../../eventkit/rsvp/useAgeRefusal';
import { findTier, tierIcon } from '../../eventkit/tiers';
import { openBirthday } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { MountNearViewport } from '../../ui/MountNearViewport';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useWindow } from '../../ui/useWindow';
import { TicketPerforation } from './TicketPerforation';
import { TicketQr } from './TicketQr';
import { ticketDateRows, ticketHolderName, unpaidText } from './ticketText';

const QR_CODE_SIZE = 150;
const PICTURE_SIZE = 64;
const QR_CODE_LABEL = 'Your ticket — show at door';

interface TicketProps {
  event: Event;
  /** Undefined while loading. */
  rsvp: Held['rsvp'] | undefined;
  /** True if the ticket is on a sheet instead of a page, which changes its colors. */
  isOnSheet?: boolean;
  /** Opens the event. */
  onOpen?: () => void;
  /** Buttons at the bottom of the ticket. */
  children?: ReactNode;
}

/** Shows a complete ticket: the event, the holder and the QR code for the door. */
export function Ticket({ event: row, rsvp, isOnSheet = false, onOpen, children }: TicketProps) {
  const latestEvent = useEvent(row);
  const event = latestEvent.auto_hidden ? ticketEventOf(latestEvent) : latestEvent;
  const colors = useColors();
  const money = useCurrency().format;
  const holder = ticketHolderName(useAuth());
  const ageRefusal = useAgeRefusal(event);
  const tier = findTier(event, rsvp?.tier_id);
  const isPast = useNow((now) => isDoorClosed(event, now));
  const state =
    event.status === 'cancelled' || event.status === 'deleted'
      ? { icon: 'x', text: 'Cancelled', color: colors.danger }
      : isPast
        ? { icon: 'calendar', text: 'Over', color: colors.muted }
        : { icon: 'check', text: 'Confirmed', color: colors.success, opens: true };
  const facts = [...ticketDateRows(event, useToday()), { icon: 'map-pin', text: venueAndCityOf(event) }];
  const storedStatus = useStoredViewerStatus(event.id);
  const performs = rsvp?.performs ?? storedStatus.performs;
  const unpaid = state.opens && !performs && unpaidText(event, tier, money);
  // Limit the size on zoomed pages: scanners need the white margin around the code.
  const size = Math.min(QR_CODE_SIZE, Math.floor((useWindow().width - 3 * GUTTER) / 1.2));
  const borderColor = isOnSheet ? undefined : colors.edge;
  const Head = onOpen ? PressableScale : View;

  return (
    <View
      style={[
        styles.card,
        isOnSheet
          ? { backgroundColor: colors.fill }
          : {
              backgroundColor: colors.surface,
              borderWidth: 1,
              borderColor,
              borderTopColor: colors.edgeTop,
            },
      ]}
    >
      <Head
        onPress={onOpen}
        accessibilityLabel={
          onOpen &&
          [`Open ${event.title || 'event'}`, ...facts.map(({ text }) => text)].filter(Boolean).join(', ')
        }
        style={styles.head}
      >
        <EventThumb event={event} width={PICTURE_SIZE} />
        <View style={styles.words}>
          <Text variant="cardTitle" numberOfLines={2}>
            {event.title || 'Event'}
          </Text>
          {facts.map(
            ({ icon, text }) =>
              !!text && (
                <View key={icon} style={styles.fact}>
                  <Icon name={icon} size={14} color="muted" style={styles.mark} />
                  <Text variant="caption" style={styles.factText}>
                    {text}
                  </Text>
                </View>
              ),
          )}
        </View>
      </Head>
      <TicketPerforation background={isOnSheet ? colors.surface : colors.background} edge={borderColor} />
      <View style={styles.stub}>
        {state.opens && (
          <>
            <Text variant="over">{QR_CODE_LABEL}</Text>
            <MountNearViewport height={size * 1.2}>
              <TicketQr
                key={ageRefusal} // Remount, so that the code appears once a missing birthday is added.
                ticket={rsvp && { rsvp: { ...rsvp, performs }, event }}
                size={size}
                label={QR_CODE_LABEL}
              />
            </MountNearViewport>
          </>
        )}
        <Text variant="row" center style={styles.holder}>
          {holder}
        </Text>
        <View style={styles.marks}>
          {tier && (
            <TicketStatus icon={tierIcon(tier)} text={tier.name} color={tier.color || colors.primary} />
          )}
          <TicketStatus {...state} />
          {!!unpaid && <TicketStatus icon="tag" text={unpaid} color={colors.warning} isSentence />}
        </View>
        {state.opens && !!event.auto_hidden && (
          <Text variant="caption" center style={styles.checked}>
            We are checking this Yolv. Your ticket stays valid.
          </Text>
        )}
        {state.opens && !!ageRefusal && (
          <>
            <Text
              role="alert"
              variant="caption"
              center
              color={colors.ink(colors.danger)}
              style={styles.checked}
            >
              {ageRefusal}
            </Text>
            <Button kind="smallOutline" label="Check my birthday" onPress={openBirthday} />
          </>
        )}
        <Text variant="small" center selectable style={styles.reference}>
          {rsvp ? ticketReference(rsvp.id) : ' '}
        </Text>
      </View>
      {children}
    </View>
  );
}

interface TicketStatusProps {
  icon: string;
  text: string;
  color: string;
  /** Shows the text without capitalizing it. */
  isSentence?: boolean;
}

function TicketStatus({ icon, text, color, isSentence }: TicketStatusProps) {
  const colors = useColors();
  return (
    <View style={[styles.state, { backgroundColor: colors.soft(color) }]}>
      <Icon name={icon} size={13} color={colors.softInk(color)} />
      <Text
        variant={isSentence ? 'label' : 'over'}
        color={colors.softInk(color)}
        style={isSentence && styles.sentence}
      >
        {text}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { alignSelf: 'stretch', borderRadius: RADIUS.card, overflow: 'hidden' },
  head: { flexDirection: 'row', gap: ROW_GAP, padding: GUTTER, paddingBottom: SPACING.sm },
  words: { flex: 1, minWidth: 0, gap: SPACING.xs },
  fact: { flexDirection: 'row', gap: 6 },
  mark: { marginTop: 2 },
  factText: { flexShrink: 1 },
  stub: { alignItems: 'center', gap: SPACING.sm, paddingTop: SPACING.xs, paddingBottom: GUTTER },
  holder: { fontWeight: '800' },
  marks: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: SPACING.sm },
  state: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    minHeight: 24,
    paddingHorizontal: 10,
    borderRadius: RADIUS.badge,
  },
  sentence: { letterSpacing: 0, flexShrink: 1 },
  checked: { marginHorizontal: GUTTER },
  reference: { fontWeight: '800', letterSpacing: 1, fontVariant: ['tabular-nums'] },
});
