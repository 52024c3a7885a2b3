import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Event } from '../../data/records';
import { eventStore } from '../../eventkit/eventStore';
import { FramedEvent } from '../../eventkit/FramedEvent';
import { closeEvent, hasDoor, openDoor } from '../../shell/doors';
import { SPACING } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { ListStates, type LoadState } from '../../ui/ListStates';
import { SeeMore } from '../../ui/SeeMore';
import { Skeleton } from '../../ui/Skeleton';

const FIRST = 3;

interface Props {
  events: { state: LoadState; value: Event[] | undefined; reload: () => void };
  isOwn: boolean;
}

export function EventsTab({ events: { state, value = [], reload }, isOwn }: Props) {
  const [isOpen, setOpen] = useState(false);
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
        {(isOpen ? value : value.slice(0, FIRST)).map((event) => (
          <FramedEvent
            key={event.id}
            event={event}
            deed={isOwn && hasDoor('editEvent') ? { icon: 'edit-2', name: 'Edit', run: edit } : undefined}
          />
        ))}
      </ListStates>
      <SeeMore more={value.length - FIRST} isOpen={isOpen} onToggle={() => setOpen(!isOpen)} />
    </View>
  );
}

const styles = StyleSheet.create({
  list: { gap: SPACING.sm },
  empty: { paddingVertical: SPACING.lg },
});
