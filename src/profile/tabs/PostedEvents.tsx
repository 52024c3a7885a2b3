import { showToast } from '../../core/toast';
import type { Event } from '../../data/records';
import { deleteEvent, promptToDeleteEvent } from '../../eventkit/deleteEvent';
import { EventListRow } from '../../eventkit/EventListRow';
import { eventStore } from '../../eventkit/eventStore';
import { closeEvent, openScreen } from '../../shell/screens';
import type { ProfileSlotProps } from '../../shell/slots';
import { showMenu } from '../../ui/overlay/prompts';
import { EmptyListCard } from './EmptyListCard';
import { ExpandableList } from './ExpandableList';
import { useOwnEvents } from './useOwnEvents';

/** Events that the user posted, with edit and delete actions. */
export function PostedEvents(slotProps: ProfileSlotProps) {
  const list = useOwnEvents('posted', slotProps);

  const remove = async (event: Event) => {
    const dates = await promptToDeleteEvent(event);
    if (!dates) return;
    const restoreEvent = list.hide(event.id);
    if (await deleteEvent(event.id, dates)) {
      closeEvent(event.id);
      showToast('Event deleted.', 'success');
    } else restoreEvent();
  };
  const choose = async (event: Event) => {
    const action = await showMenu({
      title: event.title || 'Untitled Yolv',
      items: [
        { key: 'edit', label: 'Edit', icon: 'edit-2' },
        { key: 'delete', label: 'Delete', icon: 'trash-2', danger: true },
      ],
    });
    if (action === 'delete') await remove(event);
    if (action === 'edit')
      openScreen('editEvent', {
        event,
        onUpdated: (changed) => eventStore.learn([changed]),
        onDeleted: closeEvent,
      });
  };

  return (
    <ExpandableList
      list={list}
      label="My Zuzez"
      empty={
        <EmptyListCard
          icon="plus-circle"
          title="No events posted yet"
          text="Tap to drop your first Yolv"
          onPress={() => openScreen('postEvent', {})}
        />
      }
      renderRow={(event) => (
        <EventListRow
          key={event.id}
          event={event}
          action={{ icon: 'more-vertical', name: 'Edit or delete', run: (now) => void choose(now) }}
        />
      )}
    />
  );
}
