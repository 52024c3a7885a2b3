import { useRef, useState } from 'react';
import { StyleSheet, type TextInput, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useDraft } from '../../core/hooks/useDraft';
import { storage } from '../../core/store/storage';
import { OnKeyboard } from '../../device/keyboard';
import type { DoorProps } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { useRoles } from '../../theme';
import { confirm } from '../../ui/overlay/ask';
import { Sheet } from '../../ui/overlay/Sheet';
import { useWindow } from '../../ui/useWindow';
import { Composer } from './Composer';
import { SelectionBar } from './forward/SelectionBar';
import { MessageList } from './messages/MessageList';
import { ReplyPreview } from './messages/ReplyPreview';
import { RequestBanner } from './messages/RequestBanner';
import type { UnsentMessage } from './outbox';
import { LimitBar, ThreadBar } from './ThreadBars';
import { ThreadHeader } from './ThreadHeader';
import type { ThreadMessage } from './thread';
import { useThread } from './useThread';

/** What one writes to one other person. Beside the list the panel stays, and another person takes their place in it. */
export default function DirectMessageModal(props: DoorProps<'conversation'>) {
  const { user } = useAuth();
  const { partner, onClose } = props;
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
  initialMessage = '',
  onClose,
}: DoorProps<'conversation'> & { userId: string }) {
  const roles = useRoles();
  const { wide } = useWindow();
  const insets = useSafeAreaInsets();
  const [text, setText] = useState(initialMessage);
  const [replyTo, setReplyTo] = useState<ThreadMessage | null>(null);
  const [selected, setSelected] = useState<ReadonlySet<string> | null>(null);
  const takenBack = useRef<UnsentMessage>(null);
  const field = useRef<TextInput>(null);

  const draft = `draft:dm:${given.id}:${userId}`;
  useDraft(
    draft,
    () => ({ body: text }),
    ({ body }) => typeof body === 'string' && setText((now) => now || body),
  );
  const thread = useThread({
    userId,
    partner: given,
    onClose,
    onTakenBack(message) {
      takenBack.current = message;
      setText((now) => (now ? `${message.body}\n${now}` : (message.body ?? '')));
      setReplyTo((now) => now ?? thread.messages.find(({ id }) => id === message.parent_id) ?? null);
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
    // At once: an app that ends now must not offer the text again.
    void storage.remove(draft);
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
  const reply = (message: ThreadMessage) => {
    setReplyTo(message);
    // Once the menu has let go of the page.
    setTimeout(() => field.current?.focus());
  };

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
      {request === 'pending' && !thread.isLocked && (
        <ThreadBar icon="clock" text={`Waiting for @${name} to accept your request...`} />
      )}
      <View style={styles.fill}>
        <MessageList thread={thread} selected={selected} onSelect={setSelected} onReply={reply} />
      </View>
      <OnKeyboard>
        <LimitBar thread={thread} />
        <View
          style={[
            styles.foot,
            {
              borderTopColor: roles.line,
              backgroundColor: wide ? roles.surface : roles.background,
              paddingBottom: insets.bottom,
            },
          ]}
        >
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
      </OnKeyboard>
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1, minHeight: 0 },
  foot: { borderTopWidth: 1 },
});
