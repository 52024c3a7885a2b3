import { StyleSheet, View } from 'react-native';
import { SecurityService } from '../../core/backend/security';
import { ticketReference } from '../../data/events/ticketCode';
import type { Event } from '../../data/records';
import type { Answer } from '../../eventkit/deeds';
import { tierOf } from '../../eventkit/tiers';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { Text } from '../../ui/Text';
import { Perforation } from '../tickets/Perforation';
import { TicketQr } from '../tickets/TicketQr';
import { CHOICES, savedWords } from './choices';
import type { Rsvp } from './useRsvp';

const GAP = 16;
const SHOW = 'Your ticket — show at door';

type AnswerSavedProps = { event: Event; saved: Answer; rsvp: Rsvp; onClose: () => void };

/** The answer is stored; who is going holds the ticket in hand. */
export function AnswerSaved({ event, saved, rsvp, onClose }: AnswerSavedProps) {
  const roles = useRoles();
  const { icon, color } = CHOICES.find(({ status }) => status === saved)!;
  const { heading, line } = savedWords(saved, event.title);
  const isGoing = saved === 'going';
  const { ticket } = rsvp;
  const tier = tierOf(event, ticket?.rsvp.tier_id);
  return (
    <View style={styles.page}>
      <View style={[styles.badge, { backgroundColor: roles.soft(color) }]}>
        <Icon name={icon} size={30} color={roles.softInk(color)} />
      </View>
      <Text variant="title" center style={styles.heading}>
        {heading}
      </Text>
      <Text color="muted" center style={styles.line}>
        {line}
      </Text>
      {isGoing && rsvp.isTicketLost && (
        <InlineError title="Your ticket could not be loaded" onRetry={rsvp.findTicket} style={styles.lost} />
      )}
      {isGoing && !rsvp.isTicketLost && (
        <View style={[styles.ticket, { backgroundColor: roles.fill }]}>
          <Text variant="over">{SHOW}</Text>
          <TicketQr ticket={ticket} size={140} label={SHOW} />
          <View style={styles.stub}>
            <Perforation ground={roles.surface} />
            {tier && (
              <Text variant="row" center>
                {tier.name}
              </Text>
            )}
            <Text variant="row" center selectable style={styles.reference}>
              {ticket ? ticketReference(ticket.rsvp.id) : ' '}
            </Text>
          </View>
        </View>
      )}
      <View style={styles.buttons}>
        {isGoing && !!event.ticket_url && (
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
      <Button kind="ghost" label="Change my answer" color={roles.muted} onPress={rsvp.change} />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { paddingTop: 30, alignItems: 'center' },
  badge: { width: 64, height: 64, borderRadius: 32, alignItems: 'center', justifyContent: 'center' },
  heading: { marginTop: ROW_GAP },
  line: { marginTop: SPACING.xs, maxWidth: 300 },
  ticket: {
    width: 300,
    maxWidth: '100%',
    marginTop: SPACING.lg,
    paddingTop: 24,
    gap: GAP,
    alignItems: 'center',
    borderRadius: RADIUS.card,
    overflow: 'hidden',
  },
  lost: { alignSelf: 'stretch', marginTop: SPACING.lg },
  stub: { alignSelf: 'stretch', marginTop: -SPACING.sm, paddingBottom: GAP, gap: SPACING.xs },
  reference: { fontWeight: '800', letterSpacing: 1, fontVariant: ['tabular-nums'] },
  buttons: { flexDirection: 'row', alignSelf: 'stretch', gap: 10, marginTop: GAP },
  sellers: { paddingHorizontal: SPACING.md },
  done: { flex: 1 },
});
