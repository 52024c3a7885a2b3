/*
 * Shows the chat with one person in a panel: header, notices about the message request, the
 * messages and their actions. The outer component renders nothing inside the sheet until there is
 * a user, then mounts Conversation, which gets the thread from useDirectThread. Header, message
 * view, attachment menu and selection bar all receive that same thread object, so they work on
 * shared state. The selection is held here instead: a message's Select action starts it, and
 * SelectionBar's onDone ends it.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useIsHidden } from '../../shell/identity/useIsHidden';
import { openReport, type ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { showConfirm } from '../../ui/overlay/prompts';
import { useTwoPaneLayout } from '../../ui/overlay/reservedWidth';
import { Sheet } from '../../ui/overlay/Sheet';
import { ThreadNoticeBar } from '../thread/ThreadNoticeBar';
import { ThreadView } from '../thread/ThreadView';
import type { MessageAction, ThreadMessage } from '../thread/thread';
import { AttachmentMenu } from './attach/AttachmentMenu';
import { SelectionBar } from './forward/SelectionBar';
import { RequestBanner } from './RequestBanner';
import { ThreadHeader } from './ThreadHeader';
import { useDirectThread } from './useDirectThread';

/** Direct messages with one user. In the two-pane layout the panel stays open when the partner changes. */
export default function DirectMessageModal(props: ScreenProps<'conversation'>) {
  const { user } = useAuth();
  const { partner, onClose } = props;
  useTwoPaneLayout();
  // The key joins both ids, so a change of account or partner mounts a new Conversation. Without
  // it, messages selected in one chat would still count as selected in the next while the panel
  // stays open.
  return (
    <Sheet
      kind="panel"
      label={partner.username ? `Conversation with ${partner.username}` : 'Conversation'}
      header={null}
      scroll={false}
      padded={false}
      onClose={onClose}
    >
      {user && <Conversation key={`${user.id} ${partner.id}`} userId={user.id} {...props} />}
    </Sheet>
  );
}

function Conversation({
  userId,
  partner: initialPartner,
  initialMessage,
  onClose,
}: ScreenProps<'conversation'> & { userId: string }) {
  const insets = useSafeAreaInsets();
  // Null means that nothing is being selected. A Set, even an empty one, is truthy and keeps
  // SelectionBar in the footer.
  const [selected, setSelected] = useState<ReadonlySet<string> | null>(null);
  const thread = useDirectThread({ userId, partner: initialPartner });
  // From here on, partner is the thread's copy. The one from the props starts the hook and names
  // the draft.
  const { partner, request, input } = thread;
  const name = partner.username || 'Raroz';
  // Warn users in ghost or incognito mode before their first message, because it reveals their name.
  const isNamedNow =
    useIsHidden() &&
    !partner.is_deleted &&
    thread.state === 'ready' &&
    ['none', 'incoming_request'].includes(request);

  // Blocking goes through thread.decline, and only after the user has confirmed.
  const block = async () => {
    const question = {
      title: `Block @${name}`,
      message: "You get no more messages from them. They won't know you blocked them.",
      action: 'Block',
      danger: true,
    };
    if (await showConfirm(question)) await thread.decline();
  };
  // A request is reported through one of its messages. findLast picks the newest because the
  // messages run from oldest to newest.
  const reportRequest = () => {
    const newest = thread.messages.findLast(({ sender_id }) => sender_id === partner.id);
    if (newest) void openReport('message', newest.id);
  };
  const remove = async (id: string) => {
    const question = {
      title: 'Delete Message',
      message: 'Remove this message?',
      action: 'Delete',
      danger: true,
    };
    // The result can be ignored, since a failed deletion has already shown its toast.
    if (await showConfirm(question)) await thread.remove(id);
  };
  // Own messages can be deleted, the partner's can be reported. Select starts a selection that
  // holds just this message.
  const actionsFor = ({ id, sender_id }: ThreadMessage): MessageAction[] => [
    { title: 'Select', icon: 'check-square', onPress: () => setSelected(new Set([id])) },
    ...(sender_id === userId
      ? [{ title: 'Delete', icon: 'trash-2', isDanger: true, onPress: () => void remove(id) }]
      : [{ title: 'Report', icon: 'flag', onPress: () => void openReport('message', id) }]),
  ];

  // The request state picks the bars: incoming_request brings the banner, pending brings the
  // waiting notice while the input is open. The name warning fits only none and incoming_request,
  // so it goes away once the request is pending or accepted. The draft key holds both ids, which
  // keeps the drafts of two accounts apart.
  return (
    <View style={[styles.fill, { paddingTop: insets.top }]}>
      <ThreadHeader thread={thread} onClose={onClose} />
      {request === 'incoming_request' && !partner.is_deleted && (
        <RequestBanner
          sender={partner}
          onAccept={() => void thread.accept()}
          onBlock={() => void block()}
          onReport={reportRequest}
        />
      )}
      {isNamedNow && (
        <ThreadNoticeBar
          icon="eye"
          text={`You are hidden, but @${name} reads your name once you write to them.`}
        />
      )}
      {request === 'pending' && input.isOpen && (
        <ThreadNoticeBar icon="clock" text={`Waiting for @${name} to accept your request...`} />
      )}
      <ThreadView
        thread={thread}
        draftKey={`draft:dm:${initialPartner.id}:${userId}`}
        initialText={initialMessage}
        empty={{
          icon: 'message-circle',
          title:
            request === 'pending' ? 'Message sent. Waiting for them to accept...' : 'Start the conversation',
        }}
        actionsFor={actionsFor}
        selected={selected}
        onSelect={setSelected}
        attachments={(close) => <AttachmentMenu thread={thread} onClose={close} />}
        footer={
          selected && <SelectionBar thread={thread} selected={selected} onDone={() => setSelected(null)} />
        }
      />
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1, minHeight: 0 } });
