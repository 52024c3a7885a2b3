import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { SecurityService } from '../../core/backend/security';
import { useNow } from '../../core/hooks/useMinute';
import { closedReason } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { isCalledOff, unavailableText } from '../../eventkit/eventAvailability';
import type { ActiveRsvpStatus } from '../../eventkit/rsvp/rsvpOptions';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { Text } from '../../ui/Text';
import { announce } from '../../ui/toast/announce';
import { Ticket } from '../tickets/Ticket';
import { RSVP_OPTIONS_WITH_COLORS, savedRsvpText } from './rsvpTexts';
import type { RsvpSheetState } from './useRsvpSheet';

const BUTTON_GAP = 16;

type SavedRsvpProps = { event: Event; saved: ActiveRsvpStatus; rsvp: RsvpSheetState; onClose: () => void };

/** Confirms the saved RSVP, with the ticket if the user is going. */
export function SavedRsvp({ event, saved, rsvp, onClose }: SavedRsvpProps) {
  const colors = useColors();
  const { icon, color } = RSVP_OPTIONS_WITH_COLORS.find(({ status }) => status === saved)!;
  const { heading, line: message } = savedRsvpText(saved, event.title);
  const isGoing = saved === 'going';
  const unavailableReason = useNow(
    (now) => isCalledOff(event) && (closedReason(event, now) ?? unavailableText(event)),
  );
  return (
    <View style={styles.page}>
      {unavailableReason && (
        <Text variant="title" center>
          {unavailableReason}
        </Text>
      )}
      {/* Skip the confirmation if the user only reopens the ticket. */}
      {rsvp.isNew && !unavailableReason && (
        <>
          <View style={[styles.badge, { backgroundColor: colors.soft(color) }]}>
            <Icon name={icon} size={30} color={colors.softInk(color)} />
            {isGoing && <GlitterBurst trigger={1} size={150} />}
          </View>
          <SavedRsvpMessage heading={heading} line={message} />
        </>
      )}
      {isGoing && rsvp.isTicketLost && (
        <InlineError title="Your ticket could not be loaded" onRetry={rsvp.findTicket} style={styles.lost} />
      )}
      {isGoing && !rsvp.isTicketLost && (
        <View style={[styles.ticket, (rsvp.isNew || unavailableReason) && styles.below]}>
          <Ticket isOnSheet event={event} rsvp={rsvp.ticket?.rsvp} />
        </View>
      )}
      <View style={styles.buttons}>
        {isGoing && !!event.ticket_url && !unavailableReason && (
          <Button
            kind="secondary"
            icon="tag"
            label="External Tickets"
            onPress={() => void SecurityService.safeOpenURL(event.ticket_url ?? '')}
            style={styles.sellers}
          />
        )}
        <Button label="Done" onPress={onClose} style={styles.done} />
      </View>
      {!unavailableReason && (
        <Button kind="ghost" label="Change my answer" color={colors.muted} onPress={rsvp.change} />
      )}
    </View>
  );
}

/** Announces the saved RSVP: the sheet's title doesn't change, so screen readers wouldn't notice. */
function SavedRsvpMessage({ heading, line: message }: ReturnType<typeof savedRsvpText>) {
  useEffect(() => announce(`${heading} ${message}`), [heading, message]);
  return (
    <View role="status" accessibilityLiveRegion="polite" style={styles.told}>
      <Text variant="title" center style={styles.heading}>
        {heading}
      </Text>
      <Text color="muted" center style={styles.line}>
        {message}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { paddingTop: 30, alignItems: 'center' },
  badge: { width: 64, height: 64, borderRadius: 32, alignItems: 'center', justifyContent: 'center' },
  told: { alignItems: 'center' },
  heading: { marginTop: ROW_GAP },
  line: { marginTop: SPACING.xs, maxWidth: 300 },
  ticket: { alignSelf: 'stretch' },
  below: { marginTop: SPACING.lg },
  lost: { alignSelf: 'stretch', marginTop: SPACING.lg },
  buttons: { flexDirection: 'row', alignSelf: 'stretch', gap: 10, marginTop: BUTTON_GAP },
  sellers: { paddingHorizontal: SPACING.md },
  done: { flex: 1 },
});
