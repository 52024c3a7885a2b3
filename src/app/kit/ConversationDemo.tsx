/*
 * Opens a conversation sheet on generated messages, so that the list, reply, selection and
 * attachment parts can be tried against a thread held in local state. A button sets the message
 * count and request state, and mounting the sheet's content builds the messages once. From then on
 * the thread's own functions edit that array: a sent row goes in as waiting, and a timer later
 * settles it as delivered or failed. Closing the sheet unmounts it, which drops the messages, the
 * draft and the chosen reply.
 */
import { useState } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';
import { newId } from '../../core/text/ids';
import { AttachMenu } from '../../messages/conversation/attach/AttachMenu';
import { SelectionBar } from '../../messages/conversation/forward/SelectionBar';
import { MessageList } from '../../messages/conversation/messages/MessageList';
import { ReplyPreview } from '../../messages/conversation/messages/ReplyPreview';
import { RequestBanner } from '../../messages/conversation/messages/RequestBanner';
import type { RequestState, Thread, ThreadMessage } from '../../messages/conversation/thread';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, SPACING, TYPE, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { Sheet } from '../../ui/overlay/Sheet';
import { Row } from './Row';

/**
 * Stands in as the sender's id when nobody is signed in.
 */
const ME = 'me';
const PARTNER = { id: 'naledi', username: 'naledi', avatar_url: null };
const MINUTE = 60_000;
/**
 * The SVG has to be percent-encoded because its colours contain '#', which would otherwise end the
 * data URL and start a fragment.
 */
const PHOTO = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="800" height="1200"><rect width="800" height="1200" fill="#7c3aed"/><circle cx="400" cy="600" r="300" fill="#f59e0b"/></svg>')}`;

/**
 * Entries without a sender_id come from the reader, since madeUp fills in the user's id before
 * spreading the entry. There are ten, so a count of 10 shows each once and 1000 repeats each a
 * hundred times. The 300 x's give a long body without a single place to break.
 */
const LINES: Partial<ThreadMessage>[] = [
  { sender_id: PARTNER.id, body: 'You left before the encore. Again.' },
  { body: 'My lift turned into a pumpkin 🎃', reaction: '😂' },
  { sender_id: PARTNER.id, body: 'See https://zuzez.example/lineup, or www.a.example/x.' },
  { message_type: 'image', media_url: PHOTO },
  { sender_id: PARTNER.id, message_type: 'image', media_url: PHOTO },
  { message_type: 'location', body: 'Shared location', latitude: -26.2, longitude: 28 },
  {
    sender_id: PARTNER.id,
    message_type: 'vibe_card',
    body: '🎴 Rera Vode\n@naledi\n⚡ 812 pts\n"Front left, always."',
  },
  { body: 'Check out this Yolv!', event_id: '00000000-0000-4000-8000-000000000000' },
  { sender_id: PARTNER.id, body: 'x'.repeat(300), reaction: '🔥' },
  { sender_id: PARTNER.id, body: 'Already Locked In 😌' },
];

/**
 * Builds messages oldest first with ids m0, m1 and so on. Spreading the line after the defaults
 * lets it replace the sender and type, while body comes last so that long threads can number it:
 * above 50 messages, index 12 reads "12 See https…". Photo lines have no body and stay without
 * one.
 */
function madeUp(count: number, userId: string): ThreadMessage[] {
  // Spaces messages seven minutes apart and ends in the past: with 10 messages the first is 71
  // minutes old and the last 8, so anything added later sorts after them.
  const start = Date.now() - count * 7 * MINUTE - MINUTE;
  return Array.from({ length: count }, (_, at) => {
    const created_at = new Date(start + at * 7 * MINUTE).toISOString();
    const line = LINES[at % LINES.length];
    // Every ninth message from index 4 replies to the one three before it, so m4 answers m1 and
    // m13 answers m10, and the parent is always in the list. The last four have no read_at: of
    // ten, m0 to m5 are read and m6 to m9 are only delivered.
    return {
      id: `m${at}`,
      sender_id: userId,
      recipient_id: PARTNER.id,
      message_type: 'text',
      parent_id: at % 9 === 4 && at > 3 ? `m${at - 3}` : null,
      created_at,
      delivered_at: created_at,
      read_at: at < count - 4 ? created_at : null,
      ...line,
      body: line.body && count > 50 ? `${at} ${line.body}` : line.body,
    } as ThreadMessage;
  });
}

/** A conversation that keeps itself company. */
function useMadeUpThread(count: number, request: RequestState) {
  // Whoever is signed in can share what is really theirs.
  const userId = useAuth().user?.id ?? ME;
  // The initialiser runs only on mount, so a later change of count or userId does not rebuild the
  // messages.
  const [messages, setMessages] = useState(() => madeUp(count, userId));
  const [isPartnerTyping, setTyping] = useState(false);
  // Appends a row and returns its new id, which leave needs to settle that same row later. Given
  // fields override the defaults, which is how arrive swaps the sender.
  const put = (fields: Partial<ThreadMessage>) => {
    const created_at = new Date().toISOString();
    const row = {
      id: newId(),
      sender_id: userId,
      message_type: 'text',
      parent_id: null,
      created_at,
      ...fields,
    };
    setMessages((before) => [...before, row as ThreadMessage]);
    return row.id;
  };
  // Works from the latest array, not the one seen at render, because leave calls it after a delay
  // and messages added meanwhile must survive. An id that is gone matches nothing.
  const change = (id: string, fields: Partial<ThreadMessage>) =>
    setMessages((before) =>
      before.map((message) => (message.id === id ? { ...message, ...fields } : message)),
    );
  // Settles a waiting row after 800 ms. On success sending is set to undefined explicitly, since
  // merging without that key would leave the row waiting.
  const leave = (id: string, fails = false) =>
    setTimeout(
      () =>
        change(
          id,
          fails
            ? { sending: 'failed', reason: 'No connection.' }
            : { sending: undefined, delivered_at: new Date().toISOString() },
        ),
      800,
    );
  // Rebuilt on every render around the current messages. The writingStyles key has to match the
  // partner's 'naledi' for the style to belong to them.
  const thread: Thread = {
    userId,
    partner: PARTNER,
    state: 'ready',
    writingStyles: { naledi: 'sansItalic' },
    messages,
    hasOlder: false,
    // Has nothing to fetch, in keeping with hasOlder being false.
    loadOlder: () => {},
    reload: () => {},
    request,
    isLocked: false,
    isPartnerTyping,
    crossings: 4,
    reportTyping: () => {},
    // A body of exactly 'fail' ends as failed, which gives a way to reach the failure state from
    // the keyboard.
    send: (body, { replyTo } = {}) =>
      void leave(put({ body, parent_id: replyTo ?? null, sending: 'waiting' }), body === 'fail'),
    // Turns each kind of attachment into the row fields it needs. Photos always fail at first so
    // that retry can be tried, and the other kinds are delivered. For a location, given is spread
    // first so that the fixed type and body win.
    attach: (given) =>
      void leave(
        put(
          given.kind === 'photo'
            ? { message_type: 'image', localUri: given.uri, sending: 'waiting' }
            : given.kind === 'event'
              ? { body: 'Check out this Yolv!', event_id: given.eventId, sending: 'waiting' }
              : given.kind === 'vibe_card'
                ? { message_type: 'vibe_card', body: given.text, sending: 'waiting' }
                : { ...given, message_type: 'location', body: 'Shared location', sending: 'waiting' },
        ),
        given.kind === 'photo',
      ),
    // Clears the old reason along with the state, then settles without the failure flag, so a
    // retry always succeeds.
    retry: (id) => {
      change(id, { sending: 'waiting', reason: undefined });
      leave(id);
    },
    takeBack: (id) => setMessages((before) => before.filter((message) => message.id !== id)),
    remove: async (id) => {
      setMessages((before) => before.filter((message) => message.id !== id));
      return true;
    },
    // Picking the reaction a message already has removes it, and another one replaces it: 😂 on m1
    // becomes null, while 🔥 takes its place.
    react: async (id, reaction) => {
      change(id, {
        reaction: messages.find((one) => one.id === id)?.reaction === reaction ? null : reaction,
      });
      return true;
    },
    accept: async () => {},
    decline: async () => {},
  };
  return {
    thread,
    // The row has no sending state, so it counts as settled from the start.
    arrive: (body: string) => put({ sender_id: PARTNER.id, body }),
    type: () => setTyping((before) => !before),
  };
}

function Conversation({
  count,
  request,
  onClose,
}: {
  count: number;
  request: RequestState;
  onClose: () => void;
}) {
  const roles = useRoles();
  const { thread, arrive, type } = useMadeUpThread(count, request);
  const [replyTo, setReplyTo] = useState<ThreadMessage | null>(null);
  // Null means no selection is going on. An empty set is still truthy, so the selection bar stays
  // until onDone puts null back.
  const [selected, setSelected] = useState<ReadonlySet<string> | null>(null);
  const [isAttaching, setAttaching] = useState(false);
  // Kept here and not beside the input, so the draft survives while the selection bar replaces the
  // input row.
  const [text, setText] = useState('');
  // Blank text is ignored and keeps the chosen reply. Otherwise the trimmed text goes out, and
  // both draft and reply are cleared so the next message doesn't answer the same one.
  const send = () => {
    if (!text.trim()) return;
    thread.send(text.trim(), { replyTo: replyTo?.id });
    setText('');
    setReplyTo(null);
  };
  return (
    <Sheet kind="panel" title="@naledi" scroll={false} padded={false} onClose={onClose}>
      <Row>
        <Button kind="small" label="Arrive" onPress={() => arrive('Bring the good speaker')} />
        <Button kind="small" label="Type" onPress={type} />
      </Row>
      {request === 'incoming_request' && (
        <RequestBanner sender={PARTNER} onAccept={() => {}} onDecline={() => {}} />
      )}
      <MessageList thread={thread} selected={selected} onSelect={setSelected} onReply={setReplyTo} />
      {selected ? (
        <SelectionBar thread={thread} selected={selected} onDone={() => setSelected(null)} />
      ) : (
        <>
          {replyTo && <ReplyPreview thread={thread} message={replyTo} onClear={() => setReplyTo(null)} />}
          {isAttaching && <AttachMenu thread={thread} onClose={() => setAttaching(false)} />}
          <View style={styles.input}>
            <IconButton
              icon={isAttaching ? 'x' : 'plus'}
              label="Attach"
              onPress={() => setAttaching(!isAttaching)}
            />
            <TextInput
              aria-label="Message"
              value={text}
              onChangeText={setText}
              onSubmitEditing={send}
              style={[styles.field, { color: roles.text, backgroundColor: roles.fill }]}
            />
            <IconButton kind="solid" icon="send" label="Send" onPress={send} />
          </View>
        </>
      )}
    </Sheet>
  );
}

export function ConversationDemo() {
  // Null keeps Conversation unmounted, so each opening after a close starts with freshly built
  // messages.
  const [open, setOpen] = useState<{ count: number; request: RequestState } | null>(null);
  return (
    <Row>
      <Button kind="small" label="Ten" onPress={() => setOpen({ count: 10, request: 'accepted' })} />
      <Button kind="small" label="Two" onPress={() => setOpen({ count: 2, request: 'accepted' })} />
      <Button kind="small" label="Nothing" onPress={() => setOpen({ count: 0, request: 'none' })} />
      <Button kind="small" label="Thousand" onPress={() => setOpen({ count: 1000, request: 'accepted' })} />
      <Button
        kind="small"
        label="Stranger"
        onPress={() => setOpen({ count: 5, request: 'incoming_request' })}
      />
      {open && <Conversation {...open} onClose={() => setOpen(null)} />}
    </Row>
  );
}

const styles = StyleSheet.create({
  input: { flexDirection: 'row', gap: SPACING.sm, paddingHorizontal: GUTTER, paddingVertical: SPACING.sm },
  field: { ...TYPE.body, flex: 1, minWidth: 0, borderRadius: 22, paddingHorizontal: GUTTER },
});
