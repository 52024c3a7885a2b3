import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { isOver } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { eventStore } from '../../eventkit/eventStore';
import { ListedEvent } from '../../eventkit/ListedEvent';
import { closeEvent, openDoor } from '../../shell/doors';
import { SPACING } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { ListStates } from '../../ui/ListStates';
import { NearEnd } from '../../ui/NearEnd';
import { SeeMore } from '../../ui/SeeMore';
import { Skeleton } from '../../ui/Skeleton';
import type { Person } from './usePerson';

const FIRST = 3;

interface Props {
  events: Person['events'];
  isOwn: boolean;
}

export function EventsTab({ events: { state, rows, total = 0, reload, more }, isOwn }: Props) {
  const [isOpen, setOpen] = useState(false);
  const now = useMinute();
  // Today's events that are over come first in the response.
  const sorted = [...rows].sort((a, b) => Number(isOver(a, now)) - Number(isOver(b, now)));
  const edit = (event: Event) =>
    openDoor('editEvent', {
      event,
      onUpdated: (changed) => eventStore.learn([changed]),
      onDeleted: closeEvent,
      onSaved: reload,
    });
  return (
    <View style={styles.list}>
      <ListStates
        state={state}
        label="Events"
        onRetry={reload}
        empty={<EmptyState icon="calendar" title="No events posted yet" style={styles.empty} />}
        skeleton={<Skeleton height={76} radius={18} />}
      >
        {(isOpen ? sorted : sorted.slice(0, FIRST)).map((event) => (
          <ListedEvent
            key={event.id}
            event={event}
            deed={isOwn ? { icon: 'edit-2', name: 'Edit', run: edit } : undefined}
          />
        ))}
      </ListStates>
      {isOpen && rows.length < total && <NearEnd key={rows.length} onNear={more} />}
      <SeeMore more={total - FIRST} isOpen={isOpen} onToggle={() => setOpen(!isOpen)} />
    </View>
  );
}

const styles = StyleSheet.create({
  list: { gap: SPACING.sm },
  empty: { paddingVertical: SPACING.lg },
});
