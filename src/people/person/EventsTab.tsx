/*
 * Lists a person's events, first a few and all loaded ones once the list is opened. Sorting
 * happens here on every render, while loading and paging belong to the `events` prop. On the
 * user's own profile each row can also be edited.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { isOver } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { EventListRow } from '../../eventkit/EventListRow';
import { eventStore } from '../../eventkit/eventStore';
import { closeEvent, openScreen } from '../../shell/screens';
import { SPACING } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { ListEndSentinel } from '../../ui/ListEndSentinel';
import { ListStates } from '../../ui/ListStates';
import { SeeMoreButton } from '../../ui/SeeMoreButton';
import { Skeleton } from '../../ui/Skeleton';
import type { PersonProfile } from './usePersonProfile';

/**
 * Also subtracted from the total for the button: of 10 events, 7 are hidden.
 */
const INITIAL_ROWS = 3;

interface Props {
  events: PersonProfile['events'];
  isOwn: boolean;
}

/**
 * An unknown `total` counts as 0, so the sentinel that requests further rows isn't rendered.
 */
export function EventsTab({ events: { state, rows, total = 0, reload, more }, isOwn }: Props) {
  const [isOpen, setOpen] = useState(false);
  // Sorting against this time moves an event down after it has ended. The sort is stable, so both
  // groups keep the order of the response.
  const now = useMinute();
  // Show events that are over last. The response starts with today's, even if they have ended.
  const sorted = [...rows].sort((a, b) => Number(isOver(a, now)) - Number(isOver(b, now)));
  const edit = (event: Event) =>
    openScreen('editEvent', {
      event,
      // The changed event goes to the shared store, while `onSaved` reads this list again.
      onUpdated: (changed) => eventStore.learn([changed]),
      onDeleted: closeEvent,
      onSaved: reload,
    });
  // The sentinel is keyed by the row count, so each loaded page mounts a new one that can ask for
  // the next.
  return (
    <View style={styles.list}>
      <ListStates
        state={state}
        label="Events"
        onRetry={reload}
        empty={<EmptyState icon="calendar" title="No events posted yet" style={styles.empty} />}
        skeleton={<Skeleton height={76} radius={18} />}
      >
        {(isOpen ? sorted : sorted.slice(0, INITIAL_ROWS)).map((event) => (
          <EventListRow
            key={event.id}
            event={event}
            action={isOwn ? { icon: 'edit-2', name: 'Edit', run: edit } : undefined}
          />
        ))}
      </ListStates>
      {isOpen && rows.length < total && <ListEndSentinel key={rows.length} onNear={more} />}
      <SeeMoreButton hiddenCount={total - INITIAL_ROWS} isOpen={isOpen} onToggle={() => setOpen(!isOpen)} />
    </View>
  );
}

const styles = StyleSheet.create({
  list: { gap: SPACING.sm },
  empty: { paddingVertical: SPACING.lg },
});
