import { StyleSheet, View } from 'react-native';
import { longDate } from '../../core/time/dates';
import type { Ticket } from '../../data/events/keptTickets';
import { ticketReference } from '../../data/events/ticketCode';
import { isDoorShut } from '../../data/events/whyClosed';
import { eventPicture } from '../../eventkit/eventMedia';
import { useEvent } from '../../eventkit/eventStore';
import { placeAndCity } from '../../eventkit/eventText';
import { tierIcon, tierOf } from '../../eventkit/tiers';
import { GUTTER, RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { SmartImage } from '../../ui/media/SmartImage';
import { NearView } from '../../ui/NearView';
import { shareOrCopy } from '../../ui/shareOrCopy';
import { Text } from '../../ui/Text';
import { Perforation } from './Perforation';
import { TicketQr } from './TicketQr';
import { ticketShare } from './ticketText';

const CODE = 100;

/** One ticket: what it is for, and the code for the door. */
export function TicketCard({ rsvp, event: row }: Ticket) {
  const event = useEvent(row);
  const roles = useRoles();
  const state =
    event.status === 'cancelled' || event.status === 'deleted'
      ? { icon: 'x', text: 'Cancelled', color: roles.danger }
      : isDoorShut(event)
        ? { icon: 'calendar', text: 'Over', color: roles.muted }
        : { icon: 'check', text: 'Confirmed', color: roles.success, opens: true };
  const tier = tierOf(event, rsvp.tier_id);
  const facts = [
    { icon: 'calendar', text: longDate(event.event_date, { year: true }) },
    { icon: 'clock', text: event.event_time },
    { icon: 'map-pin', text: placeAndCity(event) },
    { icon: tier ? tierIcon(tier) : 'tag', text: tier?.name },
  ];

  return (
    <View
      style={[
        styles.card,
        { backgroundColor: roles.surface, borderColor: roles.edge, borderTopColor: roles.edgeTop },
      ]}
    >
      <SmartImage
        source={eventPicture(event)}
        // A poster says what it is about at its top.
        contentPosition={event.poster_mode ? 'top' : undefined}
        fallbackIcon="music"
        fallbackColor={roles.tint}
        style={styles.picture}
      />
      <Perforation ground={roles.background} edge={roles.edge} />
      <View style={styles.body}>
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
          <View style={[styles.state, { backgroundColor: roles.soft(state.color) }]}>
            <Icon name={state.icon} size={13} color={roles.softInk(state.color)} />
            <Text variant="over" color={roles.softInk(state.color)}>
              {state.text}
            </Text>
          </View>
        </View>
        <View style={styles.code}>
          {state.opens && (
            <NearView height={CODE * 1.2}>
              <TicketQr ticket={{ rsvp, event }} size={CODE} label="YOUR TICKET" />
            </NearView>
          )}
          <Text variant="small" color="text" style={styles.reference} selectable>
            {ticketReference(rsvp.id)}
          </Text>
        </View>
      </View>
      <Button
        kind="soft"
        icon="share-2"
        label="Share Ticket"
        onPress={() => void shareOrCopy(ticketShare(rsvp, event))}
        style={styles.share}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderRadius: RADIUS.card, borderWidth: 1 },
  picture: {
    width: '100%',
    aspectRatio: 2,
    borderTopLeftRadius: RADIUS.card - 1,
    borderTopRightRadius: RADIUS.card - 1,
  },
  body: { flexDirection: 'row', gap: ROW_GAP, paddingHorizontal: GUTTER },
  words: { flex: 1, minWidth: 0, gap: SPACING.sm },
  fact: { flexDirection: 'row', gap: 6 },
  mark: { marginTop: 2 },
  factText: { flexShrink: 1 },
  state: {
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    minHeight: 24,
    paddingHorizontal: 10,
    borderRadius: RADIUS.badge,
  },
  code: { alignItems: 'center', gap: SPACING.sm },
  reference: { fontWeight: '800', fontVariant: ['tabular-nums'] },
  share: { margin: GUTTER, marginTop: SPACING.md },
});
