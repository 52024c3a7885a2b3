import { StyleSheet, View } from 'react-native';
import { useEvent } from '../../eventkit/eventStore';
import { useEventRole } from '../../eventkit/useEventRole';
import { takeDownAll } from '../../eventkit/writtenMenu';
import { type DoorProps, openProfile, openReport, openSignIn } from '../../shell/doors';
import { ROW_GAP } from '../../theme';
import { Button } from '../../ui/Button';
import { useBesidePage } from '../../ui/overlay/beside';
import { Sheet } from '../../ui/overlay/Sheet';
import { useWindow } from '../../ui/useWindow';
import { ThreadView } from '../thread/ThreadView';
import type { MessageAct, ThreadMessage } from '../thread/thread';
import { PinnedLine } from './PinnedLine';
import { RoomHeader } from './RoomHeader';
import { useRoom } from './useRoom';

const JOIN = 'Sign in to join the chat';

/** Where everybody at an event writes: a sheet over its page, and a panel beside it where there is room. */
export default function EventChatRoom({ event, onClose }: DoorProps<'eventChat'>) {
  const { cards } = useWindow();
  useBesidePage();
  const { thread, people, ownName, banner, personOf, pin, remove } = useRoom(event.id);
  const { me } = thread;
  const { canModerate } = useEventRole(event.id, me, event.author_id);
  const title = useEvent(event).title || 'Event Chat';

  /** There they can be blocked. */
  const profileOf = (writer: string): MessageAct[] => {
    const person = personOf(writer);
    if (!person) return [];
    return [{ title: 'View profile', icon: 'user', onPress: () => void openProfile(person.id, person) }];
  };
  const actsFor = ({ id, sender_id, isPinned }: ThreadMessage): MessageAct[] => [
    ...(canModerate
      ? [
          {
            title: isPinned ? 'Unpin' : 'Pin message',
            icon: 'bookmark',
            onPress: () => void pin(id, !isPinned),
          },
        ]
      : []),
    ...(sender_id === me
      ? []
      : [
          ...profileOf(sender_id),
          { title: 'Report', icon: 'flag', onPress: () => void openReport('line', id) },
        ]),
    ...(canModerate || sender_id === me
      ? [{ title: 'Delete', icon: 'trash-2', isDanger: true, onPress: () => void remove(id) }]
      : []),
    ...(canModerate && sender_id !== me
      ? [
          {
            title: 'Remove all from this person',
            icon: 'user-x',
            isDanger: true,
            onPress: () => void takeDownAll('line', id),
          },
        ]
      : []),
  ];

  return (
    <Sheet
      kind={cards ? 'panel' : 'bottom'}
      label={`Event Chat: ${title}`}
      header={<RoomHeader {...{ title, thread, people, ownName, onClose }} />}
      maxHeight={0.85}
      scroll={false}
      padded={false}
      standsOnKeyboard
      onClose={onClose}
    >
      {banner && (
        <PinnedLine
          key={banner.id}
          text={banner.message}
          onUnpin={canModerate ? () => void pin(banner.id, false) : undefined}
        />
      )}
      <ThreadView
        thread={thread}
        draft={`draft:room:${event.id}:${me}`}
        empty={{
          icon: 'message-circle',
          title: 'No messages yet.',
          message: 'Be the first to break the vibe!',
        }}
        actsFor={actsFor}
        foot={
          !me && (
            <View style={styles.guest}>
              <Button kind="ghost" label={JOIN} onPress={() => void openSignIn(JOIN)} />
            </View>
          )
        }
      />
    </Sheet>
  );
}

const styles = StyleSheet.create({ guest: { padding: ROW_GAP } });
