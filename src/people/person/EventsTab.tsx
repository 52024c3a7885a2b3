import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Event } from '../../data/records';
import { SPACING } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { ListStates, type LoadState } from '../../ui/ListStates';
import { Skeleton } from '../../ui/Skeleton';
import { ProfileEventCard } from './ProfileEventCard';
import { SeeMore } from './SeeMore';

const FIRST = 3;

interface Props {
  events: { state: LoadState; value: Event[] | undefined; reload: () => void };
  isOwn: boolean;
}

export function EventsTab({ events: { state, value = [], reload }, isOwn }: Props) {
  const [isOpen, setOpen] = useState(false);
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
          <ProfileEventCard key={event.id} event={event} isOwn={isOwn} onSaved={reload} />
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
