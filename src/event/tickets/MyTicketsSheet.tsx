import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useLatest } from '../../core/hooks/useLatest';
import { useMinute, useToday } from '../../core/hooks/useMinute';
import { type SavedTicket as Held, OfflineTickets } from '../../data/events/door/offlineTickets';
import { TicketManager } from '../../data/events/door/ticketManager';
import { isDoorClosed } from '../../data/events/eventHours';
import { ownRsvps } from '../../data/events/ownRsvps';
import type { Event } from '../../data/records';
import { eventStore } from '../../eventkit/eventStore';
import { useLiveEvents } from '../../eventkit/liveEvents';
import { openEventById } from '../../shell/openEventById';
import type { ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { COLUMN_WIDTH, GUTTER, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { ErrorState } from '../../ui/ErrorState';
import { SkeletonCard } from '../../ui/motion/SkeletonCard';
import { Sheet } from '../../ui/overlay/Sheet';
import { shareOrCopy } from '../../ui/shareOrCopy';
import { Ticket } from './Ticket';
import { TicketRow } from './TicketRow';
import { ticketShareContent } from './ticketText';

/** Lists the user's tickets with their QR codes, the next event first. */
export default function MyTicketsSheet({ onClose }: ScreenProps<'myTickets'>) {
  const userId = useAuth().user?.id;
  const [tickets, setTickets] = useState<Held[] | 'loading' | 'failed'>('loading');
  const [expandedIds, setExpandedIds] = useState<readonly string[]>([]);
  const today = useToday();
  const now = useMinute();
  /** Includes last night's event while its door is open. */
  const isToday = (event: Event) => (event.event_date ?? today) <= today && !isDoorClosed(event, now);
  /** Expands today's tickets, or else the next one. */
  const isOpen = (event: Event, index: number) =>
    isToday(event) ||
    (index === 0 && Array.isArray(tickets) && !tickets.some((ticket) => isToday(ticket.event)));
  const start = useLatest();

  const readGoing = async () => {
    const askedAt = Date.now();
    const read = userId ? await TicketManager.getGoing(userId) : [];
    if (read)
      eventStore.learn(
        read.map(({ event }) => event),
        askedAt,
      );
    return read;
  };

  const load = async () => {
    const isLatest = start();
    // Show cached tickets immediately, even without a connection.
    const cachedTickets = userId ? await OfflineTickets.all(userId) : [];
    for (const { event, readAt = 0 } of cachedTickets) eventStore.learn([event], readAt);
    if (isLatest()) setTickets(cachedTickets.length ? cachedTickets : 'loading');
    const read = await readGoing();
    if (isLatest() && (read || !cachedTickets.length)) setTickets(read ?? 'failed');
  };
  const onUserChange = useEffectEvent(load);
  useEffect(() => void onUserChange(), [userId]);

  const refetch = async () => {
    const isLatest = start();
    const read = await readGoing();
    if (isLatest()) setTickets((before) => read ?? (before === 'loading' ? 'failed' : before));
  };
  // Update open tickets if the event is changed or cancelled.
  useLiveEvents({ onMissed: () => void refetch() });
  // Update the tickets if an RSVP changes on another device or a waitlist spot becomes free.
  const onRsvpChange = useEffectEvent(refetch);
  useEffect(
    () => (userId ? ownRsvps.watch(userId, { onRow: () => void onRsvpChange() }) : undefined),
    [userId],
  );

  return (
    <Sheet kind="full" title="My Tickets" width={COLUMN_WIDTH.sheet + 2 * GUTTER} onClose={onClose}>
      <View style={styles.list}>
        {tickets === 'loading' ? (
          <View style={styles.waiting}>
            <SkeletonCard />
            <SkeletonCard />
          </View>
        ) : tickets === 'failed' ? (
          <ErrorState
            title="Your tickets could not be loaded"
            message="They are safe. Check your connection and try again."
            onRetry={() => void load()}
          />
        ) : tickets.length === 0 ? (
          <EmptyState
            icon="ticket-outline"
            material
            title="No tickets yet"
            message="RSVP to events to get your QR tickets here"
          />
        ) : (
          tickets.map(({ rsvp, event }, index) =>
            isOpen(event, index) || expandedIds.includes(rsvp.id) ? (
              <View key={rsvp.id} style={styles.whole}>
                <Ticket rsvp={rsvp} event={event} onOpen={() => void openEventById(event.id)}>
                  <Button
                    kind="soft"
                    icon="share-2"
                    label="Share Ticket"
                    onPress={() => void shareOrCopy(ticketShareContent(rsvp, event))}
                    style={styles.share}
                  />
                </Ticket>
              </View>
            ) : (
              <TicketRow
                key={rsvp.id}
                rsvp={rsvp}
                event={event}
                onOpen={() => setExpandedIds([...expandedIds, rsvp.id])}
              />
            ),
          )
        )}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  list: { gap: SPACING.sm, paddingTop: SPACING.sm },
  whole: { marginBottom: SPACING.sm },
  share: { margin: GUTTER, marginTop: 0 },
  waiting: { marginHorizontal: -GUTTER },
});
