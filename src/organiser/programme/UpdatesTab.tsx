/*
 * Shows the updates of an event with a composer above them and a delete action on each card.
 * Posting, deleting and incoming broadcasts all end in the same reload, so the list is read anew
 * instead of being patched locally.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { confirmAction } from '../../core/confirm';
import { messageOf } from '../../core/text/mask';
import { showToast } from '../../core/toast';
import { EventUpdates } from '../../data/events/night/eventUpdates';
import { useRead } from '../../data/kit/useRead';
import { UpdateCard } from '../../eventkit/updates/UpdateCard';
import { UpdateComposer } from '../../eventkit/updates/UpdateComposer';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { EmptyListMessage } from '../../ui/form/EmptyListMessage';
import { ListStates } from '../../ui/ListStates';
import type { ProgrammeTabProps } from './programmeTabs';

/** Announcements of the team, newest last. */
export function UpdatesTab({ event }: ProgrammeTabProps) {
  // Undefined without a signed-in user; the composer is then left out, as it needs an author id,
  // while the list still shows.
  const userId = useAuth().user?.id;
  const { state, value: updates = [], reload } = useRead(event.id, () => EventUpdates.read(event.id));
  useEventBroadcasts(event.id, 'updates', reload);
  // Id of the update being deleted, or null. The card with this id gets isRemoving.
  const [removing, setRemoving] = useState<string | null>(null);

  // Asks first, then marks the card, deletes, unmarks and reloads.
  const remove = async (id: string) => {
    const question = { title: 'Delete', message: 'Delete this update?', action: 'Delete' };
    if (!(await confirmAction(question))) return;
    setRemoving(id);
    // The catch turns a failure into a toast, so the steps below run either way: the mark is
    // cleared and the list shows what is really stored.
    await EventUpdates.delete(id).catch((error) =>
      showToast(messageOf(error) || 'Could not delete the update. Guests can still see it.', 'error'),
    );
    setRemoving(null);
    reload();
  };

  // The cards appear in the reverse of the order read. reverse() works in place, so it gets a
  // copy; otherwise each render would flip the array that useRead holds.
  return (
    <View style={styles.tab}>
      {userId && (
        <UpdateComposer
          isInOrganiserTools
          eventId={event.id}
          userId={userId}
          updates={updates}
          onPosted={reload}
        />
      )}
      <ListStates
        state={state}
        label="Updates"
        onRetry={reload}
        empty={<EmptyListMessage emoji="📢" message="No updates posted yet" />}
      >
        {[...updates].reverse().map((update) => (
          <UpdateCard
            key={update.id}
            update={update}
            onRemove={() => void remove(update.id)}
            isRemoving={removing === update.id}
          />
        ))}
      </ListStates>
    </View>
  );
}

const styles = StyleSheet.create({
  tab: { gap: SPACING.lg, marginTop: SPACING.sm },
});
