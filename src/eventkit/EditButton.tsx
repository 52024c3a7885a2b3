import type { Event } from '../data/records';
import { closeEvent, hasDoor, openDoor } from '../shell/doors';
import { useAuth } from '../shell/session/useAuth';
import { Button } from '../ui/Button';
import { eventStore } from './eventStore';

/** On the author's own event: changes it, calls it off or deletes it, which is final. */
export function EditButton({ event }: { event: Event }) {
  const userId = useAuth().user?.id;
  if (!userId || event.author_id !== userId || event.status === 'deleted' || !hasDoor('editEvent'))
    return null;
  return (
    <Button
      kind="smallOutline"
      icon="edit-2"
      label="Edit"
      accessibilityLabel="Edit this event"
      onPress={() =>
        openDoor('editEvent', {
          event,
          onUpdated: (changed) => eventStore.learn([changed]),
          onDeleted: closeEvent,
        })
      }
    />
  );
}
