/*
 * Puts the chat of an event together from a header, an optional pinned message and the thread,
 * inside one sheet. Data and changes come from useChatRoom; this component adds who may do what,
 * based on the role of the signed-in user. The thread view asks it for a menu for a given message,
 * and the chosen action goes back to the hook or opens another screen. Signed-out visitors can
 * read and get a sign-in button as the footer.
 */
import { StyleSheet, View } from 'react-native';
import { removeAllFromAuthor } from '../../eventkit/contentMenu';
import { useEvent } from '../../eventkit/eventStore';
import { useEventRole } from '../../eventkit/useEventRole';
import { openProfile, openReport, openSignIn, type ScreenProps } from '../../shell/screens';
import { ROW_GAP } from '../../theme';
import { Button } from '../../ui/Button';
import { useTwoPaneLayout } from '../../ui/overlay/reservedWidth';
import { Sheet } from '../../ui/overlay/Sheet';
import { useWindow } from '../../ui/useWindow';
import { ThreadView } from '../thread/ThreadView';
import type { MessageAction, ThreadMessage } from '../thread/thread';
import { PinnedMessageBar } from './PinnedMessageBar';
import { RoomHeader } from './RoomHeader';
import { useChatRoom } from './useChatRoom';

/**
 * Serves as the button's label and as the text handed to the sign-in screen, so both say the same.
 */
const SIGN_IN_HINT = 'Sign in to join the chat';

/** Public chat of an event: a sheet, or a panel beside the event page in wide windows. */
export default function EventChatRoom({ event, onClose }: ScreenProps<'eventChat'>) {
  const { hasSheetCards } = useWindow();
  useTwoPaneLayout();
  const { thread, people, ownName, banner, personOf, pin, remove } = useChatRoom(event.id);
  const { me } = thread;
  const { canModerate } = useEventRole(event.id, me, event.author_id);
  // An empty title also falls back, which ?? would not do.
  const title = useEvent(event).title || 'Event Chat';

  /** Returns the menu action that opens the profile, where the writer can be blocked. */
  const profileOf = (writer: string): MessageAction[] => {
    const person = personOf(writer);
    // Writers in ghost mode have no profile to open, so their menu simply lacks this entry.
    if (!person) return [];
    return [{ title: 'View profile', icon: 'user', onPress: () => void openProfile(person.id, person) }];
  };
  // Builds the menu from the role and from whose message it is. A moderator gets all five actions
  // on a public writer's message, but only pin and delete on their own. Somebody without that role
  // gets just Delete on their own message, and View profile and Report on others. When signed out,
  // me is null and matches no sender, so Delete stays away.
  const actionsFor = ({ id, sender_id, isPinned }: ThreadMessage): MessageAction[] => [
    ...(canModerate
      ? [
          {
            title: isPinned ? 'Unpin' : 'Pin message',
            icon: 'bookmark',
            // The promise can be dropped because pin catches a failure and shows it itself.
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
            // Identifies the person through one of their messages, since sender_id is only an id
            // within this room for other writers.
            onPress: () => void removeAllFromAuthor('line', id),
          },
        ]
      : []),
  ];

  // The banner's key makes a newly pinned message start collapsed, and the draft key holds event
  // and user, so drafts don't mix between rooms or accounts.
  return (
    <Sheet
      kind={hasSheetCards ? 'panel' : 'bottom'}
      label={`Event Chat: ${title}`}
      header={<RoomHeader {...{ title, thread, people, ownName, onClose }} />}
      maxHeight={0.85}
      scroll={false}
      padded={false}
      isAboveKeyboard
      onClose={onClose}
    >
      {banner && (
        <PinnedMessageBar
          key={banner.id}
          text={banner.message}
          onUnpin={canModerate ? () => void pin(banner.id, false) : undefined}
        />
      )}
      <ThreadView
        thread={thread}
        draftKey={`draft:room:${event.id}:${me}`}
        empty={{
          icon: 'message-circle',
          title: 'No messages yet.',
          message: 'Be the first to break the vibe!',
        }}
        actionsFor={actionsFor}
        footer={
          !me && (
            <View style={styles.guest}>
              <Button kind="ghost" label={SIGN_IN_HINT} onPress={() => void openSignIn(SIGN_IN_HINT)} />
            </View>
          )
        }
      />
    </Sheet>
  );
}

const styles = StyleSheet.create({ guest: { padding: ROW_GAP } });
