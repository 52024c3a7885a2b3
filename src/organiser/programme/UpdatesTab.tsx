import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { askConfirm } from '../../core/confirm';
import { tell } from '../../core/tell';
import { messageOf } from '../../core/text/mask';
import { EventUpdates } from '../../data/events/night/eventUpdates';
import { useRead } from '../../data/kit/useRead';
import { UpdateCard } from '../../eventkit/updates/UpdateCard';
import { UpdateComposer } from '../../eventkit/updates/UpdateComposer';
import { useEventNews } from '../../eventkit/useEventNews';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { Nothing } from '../../ui/form/Nothing';
import { ListStates } from '../../ui/ListStates';
import type { ProgrammeTab } from './tabs';

/** What the team tells everybody during the event, the latest word at the end. */
export function UpdatesTab({ event }: ProgrammeTab) {
  const userId = useAuth().user?.id;
  const { state, value: updates = [], reload } = useRead(event.id, () => EventUpdates.read(event.id));
  useEventNews(event.id, 'updates', reload);
  const [removing, setRemoving] = useState<string | null>(null);

  const remove = async (id: string) => {
    const question = { title: 'Delete', message: 'Delete this update?', action: 'Delete' };
    if (!(await askConfirm(question))) return;
    setRemoving(id);
    await EventUpdates.delete(id).catch((error) =>
      tell(messageOf(error) || 'Could not delete the update. It still stands.', 'error'),
    );
    setRemoving(null);
    reload();
  };

  return (
    <View style={styles.tab}>
      {userId && (
        <UpdateComposer isTeams eventId={event.id} userId={userId} updates={updates} onPosted={reload} />
      )}
      <ListStates
        state={state}
        label="Updates"
        onRetry={reload}
        empty={<Nothing sign="📢" line="No updates posted yet" />}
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
