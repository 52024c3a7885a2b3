import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { type DoorProps, openReport } from '../../shell/doors';
import { useHides } from '../../shell/identity/useHides';
import { useAuth } from '../../shell/session/useAuth';
import { confirm } from '../../ui/overlay/ask';
import { useBesidePage } from '../../ui/overlay/beside';
import { Sheet } from '../../ui/overlay/Sheet';
import { ThreadBar } from '../thread/ThreadBar';
import { ThreadView } from '../thread/ThreadView';
import type { MessageAct, ThreadMessage } from '../thread/thread';
import { AttachMenu } from './attach/AttachMenu';
import { SelectionBar } from './forward/SelectionBar';
import { RequestBanner } from './RequestBanner';
import { ThreadHeader } from './ThreadHeader';
import { useDirectThread } from './useDirectThread';

/** What one writes to one other person. Beside the list the panel stays, and another person takes their place in it. */
export default function DirectMessageModal(props: DoorProps<'conversation'>) {
  const { user } = useAuth();
  const { partner, onClose } = props;
  useBesidePage();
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
  partner: given,
  initialMessage,
  onClose,
}: DoorProps<'conversation'> & { userId: string }) {
  const insets = useSafeAreaInsets();
  const [selected, setSelected] = useState<ReadonlySet<string> | null>(null);
  const thread = useDirectThread({ userId, partner: given });
  const { partner, request, input } = thread;
  const name = partner.username || 'Raroz';
  // Whoever hides has to know it before they write: an answer names them, too.
  const isNamedNow = useHides() && thread.state === 'ready' && ['none', 'incoming_request'].includes(request);

  const decline = async () => {
    const question = {
      title: 'Decline & Block',
      message: `Block messages from @${name}? They won't know you blocked them.`,
      action: 'Block',
      danger: true,
    };
    if (await confirm(question)) await thread.decline();
  };
  const remove = async (id: string) => {
    const question = {
      title: 'Delete Message',
      message: 'Remove this message?',
      action: 'Delete',
      danger: true,
    };
    if (await confirm(question)) await thread.remove(id);
  };
  const actsFor = ({ id, sender_id }: ThreadMessage): MessageAct[] => [
    { title: 'Select', icon: 'check-square', onPress: () => setSelected(new Set([id])) },
    ...(sender_id === userId
      ? [{ title: 'Delete', icon: 'trash-2', isDanger: true, onPress: () => void remove(id) }]
      : [{ title: 'Report', icon: 'flag', onPress: () => void openReport('message', id) }]),
  ];

  return (
    <View style={[styles.fill, { paddingTop: insets.top }]}>
      <ThreadHeader thread={thread} onClose={onClose} />
      {request === 'incoming_request' && (
        <RequestBanner
          sender={partner}
          onAccept={() => void thread.accept()}
          onDecline={() => void decline()}
        />
      )}
      {isNamedNow && (
        <ThreadBar icon="eye" text={`You are hidden, but @${name} reads your name once you write to them.`} />
      )}
      {request === 'pending' && input.isOpen && (
        <ThreadBar icon="clock" text={`Waiting for @${name} to accept your request...`} />
      )}
      <ThreadView
        thread={thread}
        draft={`draft:dm:${given.id}:${userId}`}
        initialText={initialMessage}
        empty={{
          icon: 'message-circle',
          title:
            request === 'pending' ? 'Message sent. Waiting for them to accept...' : 'Start the conversation',
        }}
        actsFor={actsFor}
        selected={selected}
        onSelect={setSelected}
        attachments={(close) => <AttachMenu thread={thread} onClose={close} />}
        foot={
          selected && <SelectionBar thread={thread} selected={selected} onDone={() => setSelected(null)} />
        }
      />
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1, minHeight: 0 } });
