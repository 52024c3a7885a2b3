import { tell } from '../../core/tell';
import type { Event } from '../../data/records';
import { askToDelete, deleteEvent } from '../../eventkit/deleteEvent';
import { eventStore } from '../../eventkit/eventStore';
import { ListedEvent } from '../../eventkit/ListedEvent';
import { closeEvent, openDoor } from '../../shell/doors';
import type { OwnSection } from '../../shell/slots';
import { chooseFrom } from '../../ui/overlay/ask';
import { EmptyCard } from './EmptyCard';
import { LongList } from './LongList';
import { useOwnEvents } from './useOwnEvents';

/** What the person has posted, to be changed and deleted. */
export function PostedEvents(given: OwnSection) {
  const list = useOwnEvents('posted', given);

  const remove = async (event: Event) => {
    const dates = await askToDelete(event);
    if (!dates) return;
    const putBack = list.hide(event.id);
    if (await deleteEvent(event.id, dates)) {
      closeEvent(event.id);
      tell('Event deleted.', 'success');
    } else putBack();
  };
  const choose = async (event: Event) => {
    const deed = await chooseFrom({
      title: event.title || 'Untitled Yolv',
      items: [
        { key: 'edit', label: 'Edit', icon: 'edit-2' },
        { key: 'delete', label: 'Delete', icon: 'trash-2', danger: true },
      ],
    });
    if (deed === 'delete') await remove(event);
    if (deed === 'edit')
      openDoor('editEvent', {
        event,
        onUpdated: (changed) => eventStore.learn([changed]),
        onDeleted: closeEvent,
      });
  };

  return (
    <LongList
      list={list}
      label="My Zuzez"
      empty={
        <EmptyCard
          icon="plus-circle"
          title="No events posted yet"
          line="Tap to drop your first Yolv"
          onPress={() => openDoor('postEvent', {})}
        />
      }
      renderRow={(event) => (
        <ListedEvent
          key={event.id}
          event={event}
          deed={{ icon: 'more-vertical', name: 'Edit or delete', run: (now) => void choose(now) }}
        />
      )}
    />
  );
}
