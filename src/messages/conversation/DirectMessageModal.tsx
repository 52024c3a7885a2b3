import { useRef, useState } from 'react';
import { StyleSheet, type TextInput, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useDraft } from '../../core/hooks/useDraft';
import type { DoorProps } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { useRoles } from '../../theme';
import { confirm } from '../../ui/overlay/ask';
import { Sheet } from '../../ui/overlay/Sheet';
import { Composer } from './Composer';
import { SelectionBar } from './forward/SelectionBar';
import { MessageList } from './messages/MessageList';
import { ReplyPreview } from './messages/ReplyPreview';
import { RequestBanner } from './messages/RequestBanner';
import { LimitBar, ThreadBar } from './ThreadBars';
import { ThreadHeader } from './ThreadHeader';
import type { ThreadMessage } from './thread';
import { useThread } from './useThread';

/** What one writes to one other person. */
export default function DirectMessageModal(props: DoorProps<'conversation'>) {
  const { user } = useAuth();
  return user && <Conversation key={`${user.id} ${props.partner.id}`} userId={user.id} {...props} />;
}

function Conversation({
  userId,
  partner: given,
  initialMessage = '',
  onClose,
}: DoorProps<'conversation'> & { userId: string }) {
  const roles = useRoles();
  const insets = useSafeAreaInsets();
  const [text, setText] = useState(initialMessage);
  const [replyTo, setReplyTo] = useState<ThreadMessage | null>(null);
  const [selected, setSelected] = useState<ReadonlySet<string> | null>(null);
  const takenBack = useRef<{ id: string; body: string } | null>(null);
  const field = useRef<TextInput>(null);

  useDraft(
    `draft:dm:${given.id}:${userId}`,
    () => ({ body: text }),
    ({ body }) => typeof body === 'string' && setText((now) => now || body),
  );
  const thread = useThread({
    userId,
    partner: given,
    onClose,
    onTakenBack({ id, body, parent_id }) {
      takenBack.current = { id, body: body ?? '' };
      setText((now) => (now ? `${body}\n${now}` : (body ?? '')));
      setReplyTo((now) => now ?? thread.messages.find((message) => message.id === parent_id) ?? null);
      field.current?.focus();
    },
  });
  const { partner, request } = thread;
  const name = partner.username || 'Raroz';

  const send = () => {
    const body = text.trim();
    if (!body) return;
    const id = takenBack.current?.body === body ? takenBack.current.id : undefined;
    takenBack.current = null;
    thread.send(body, { replyTo: replyTo?.id, id });
    setText('');
    setReplyTo(null);
  };
  const decline = async () => {
    const question = {
      title: 'Decline & Block',
      message: `Block messages from @${name}? They won't know you blocked them.`,
      action: 'Block',
      danger: true,
    };
    if (await confirm(question)) await thread.decline();
  };

  return (
    <Sheet
      kind="panel"
      label={`Conversation with ${name}`}
      header={<ThreadHeader thread={thread} onClose={onClose} />}
      scroll={false}
      padded={false}
      onClose={onClose}
    >
      {request === 'incoming_request' && (
        <RequestBanner
          sender={partner}
          onAccept={() => void thread.accept()}
          onDecline={() => void decline()}
        />
      )}
      {request === 'pending' && !thread.isLocked && (
        <ThreadBar icon="clock" text={`Waiting for @${name} to accept your request...`} />
      )}
      <View style={styles.list}>
        <MessageList thread={thread} selected={selected} onSelect={setSelected} onReply={setReplyTo} />
      </View>
      <LimitBar thread={thread} />
      <View style={[styles.foot, { borderTopColor: roles.line, paddingBottom: insets.bottom }]}>
        {selected ? (
          <SelectionBar thread={thread} selected={selected} onDone={() => setSelected(null)} />
        ) : (
          <>
            {replyTo && <ReplyPreview thread={thread} message={replyTo} onClear={() => setReplyTo(null)} />}
            <Composer
              ref={field}
              thread={thread}
              text={text}
              onChange={(next) => {
                setText(next);
                thread.reportTyping(!!next);
              }}
              onSend={send}
            />
          </>
        )}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  list: { flex: 1, minHeight: 0 },
  foot: { borderTopWidth: 1 },
});
