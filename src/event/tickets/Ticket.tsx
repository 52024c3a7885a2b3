import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useNow, useToday } from '../../core/hooks/useMinute';
import type { Ticket as Held } from '../../data/events/door/keptTickets';
import { ticketFacts } from '../../data/events/door/ownTickets';
import { ticketReference } from '../../data/events/door/ticketCode';
import { isDoorShut } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { useCurrency } from '../../device/useCurrency';
import { openBirthday } from '../../eventkit/answer/tellTooYoung';
import { useAgeRefusal } from '../../eventkit/answer/useAgeRefusal';
import { EventThumb } from '../../eventkit/EventThumb';
import { useEvent, useMarks } from '../../eventkit/eventStore';
import { placeAndCity } from '../../eventkit/eventText';
import { tierIcon, tierOf } from '../../eventkit/tiers';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { NearView } from '../../ui/NearView';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useWindow } from '../../ui/useWindow';
import { Perforation } from './Perforation';
import { TicketQr } from './TicketQr';
import { holderName, ticketWhen, unpaidText } from './ticketText';

const CODE = 150;
const PICTURE = 64;
const SHOW = 'Your ticket — show at door';

interface TicketProps {
  event: Event;
  /** Undefined until it was found. */
  rsvp: Held['rsvp'] | undefined;
  /** It lies on a sheet, and not on a page. */
  isOnSheet?: boolean;
  /** What it is for leads to more. */
  onOpen?: () => void;
  /** What one can do with it, at its foot. */
  children?: ReactNode;
}

/** A ticket, whole and everywhere the same: what it is for, who holds it, and the code for the door. */
export function Ticket({ event: row, rsvp, isOnSheet = false, onOpen, children }: TicketProps) {
  const known = useEvent(row);
  const event = known.auto_hidden ? ticketFacts(known) : known;
  const roles = useRoles();
  const money = useCurrency().format;
  const holder = holderName(useAuth());
  const tooYoung = useAgeRefusal(event);
  const tier = tierOf(event, rsvp?.tier_id);
  const isPast = useNow((now) => isDoorShut(event, now));
  const state =
    event.status === 'cancelled' || event.status === 'deleted'
      ? { icon: 'x', text: 'Cancelled', color: roles.danger }
      : isPast
        ? { icon: 'calendar', text: 'Over', color: roles.muted }
        : { icon: 'check', text: 'Confirmed', color: roles.success, opens: true };
  const facts = [...ticketWhen(event, useToday()), { icon: 'map-pin', text: placeAndCity(event) }];
  const marks = useMarks(event.id);
  const performs = rsvp?.performs ?? marks.performs;
  const unpaid = state.opens && !performs && unpaidText(event, tier, money);
  // Scanners need the white edge, too, also on a page that is enlarged to twice its size.
  const size = Math.min(CODE, Math.floor((useWindow().width - 3 * GUTTER) / 1.2));
  const edge = isOnSheet ? undefined : roles.edge;
  const Head = onOpen ? PressableScale : View;

  return (
    <View
      style={[
        styles.card,
        isOnSheet
          ? { backgroundColor: roles.fill }
          : {
              backgroundColor: roles.surface,
              borderWidth: 1,
              borderColor: edge,
              borderTopColor: roles.edgeTop,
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
        <EventThumb event={event} width={PICTURE} />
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
      <Perforation ground={isOnSheet ? roles.surface : roles.background} edge={edge} />
      <View style={styles.stub}>
        {state.opens && (
          <>
            <Text variant="over">{SHOW}</Text>
            <NearView height={size * 1.2}>
              <TicketQr
                key={tooYoung} // whose birthday was missing gets the code once it is there
                ticket={rsvp && { rsvp: { ...rsvp, performs }, event }}
                size={size}
                label={SHOW}
              />
            </NearView>
          </>
        )}
        <Text variant="row" center style={styles.holder}>
          {holder}
        </Text>
        <View style={styles.marks}>
          {tier && <Mark icon={tierIcon(tier)} text={tier.name} color={tier.color || roles.primary} />}
          <Mark {...state} />
          {!!unpaid && <Mark icon="tag" text={unpaid} color={roles.warning} isSentence />}
        </View>
        {state.opens && !!event.auto_hidden && (
          <Text variant="caption" center style={styles.checked}>
            We are checking this Yolv. Your ticket stays valid.
          </Text>
        )}
        {state.opens && !!tooYoung && (
          <>
            <Text
              role="alert"
              variant="caption"
              center
              color={roles.ink(roles.danger)}
              style={styles.checked}
            >
              {tooYoung}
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

interface MarkProps {
  icon: string;
  text: string;
  color: string;
  /** Without capitals. */
  isSentence?: boolean;
}

function Mark({ icon, text, color, isSentence }: MarkProps) {
  const roles = useRoles();
  return (
    <View style={[styles.state, { backgroundColor: roles.soft(color) }]}>
      <Icon name={icon} size={13} color={roles.softInk(color)} />
      <Text
        variant={isSentence ? 'label' : 'over'}
        color={roles.softInk(color)}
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
