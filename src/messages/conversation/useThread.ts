import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { AppState } from 'react-native';
import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { useLatest } from '../../core/hooks/useLatest';
import { tell } from '../../core/tell';
import { MessageManager } from '../../data/messages/messageManager';
import { ownMessages } from '../../data/messages/ownMessages';
import { BlockManager } from '../../data/people/blockManager';
import type { DirectMessage } from '../../data/records';
import { haptics, RichHaptics } from '../../device/haptics';
import { SoundFX } from '../../device/soundFx';
import { type Doors, openDoors } from '../../shell/doors';
import { isConversationInFront } from '../../shell/inFront';
import type { LoadState } from '../../ui/ListStates';
import { outbox, type Unsent, useUnsent } from './outbox';
import type { RequestState, Thread, ThreadMessage } from './thread';
import { mergeRows, requestOf } from './threadRows';
import { useTyping } from './useTyping';

const PAGE = 100;
/** So many lines a stranger may write before there is an answer. */
const LINES_TO_A_STRANGER = 3;
const GREETING = "🔒 Locked in! Let's talk.";

interface Options {
  userId: string;
  /** What the opener knew of them. */
  partner: Doors['conversation']['partner'];
  /** A text that was not sent goes back to where it was written. */
  onTakenBack: (message: Unsent) => void;
  onClose: () => void;
}

const readPeople = (ids: string[]) =>
  callRead('Conversation.people', () =>
    backendClient
      .from('profiles')
      .select('id, username, avatar_url, is_online, last_seen, writing_style')
      .in('id', ids),
  );
const countCrossings = (p_user_a: string, p_user_b: string) =>
  callRead('Conversation.crossings', () => backendClient.rpc('count_path_crossings', { p_user_a, p_user_b }));

/** One conversation: what is stored, live, and what is still on its way. */
export function useThread({ userId, partner: given, onTakenBack, onClose }: Options): Thread {
  const partnerId = given.id;
  const [rows, setRows] = useState<DirectMessage[]>([]);
  const [state, setState] = useState<LoadState>('loading');
  const [hasOlder, setHasOlder] = useState(false);
  const [answered, setAnswered] = useState<RequestState | null>(null);
  const [people, setPeople] = useState<NonNullable<Awaited<ReturnType<typeof readPeople>>>>([]);
  const [crossings, setCrossings] = useState(0);
  const isReadingOlder = useRef(false);
  const start = useLatest();
  const unsent = useUnsent();

  const isOurs = ({ sender_id, recipient_id }: Partial<DirectMessage>) =>
    (sender_id === userId && recipient_id === partnerId) ||
    (sender_id === partnerId && recipient_id === userId);
  const merge = (arriving: Parameters<typeof mergeRows>[1]) => setRows((known) => mergeRows(known, arriving));

  const load = async () => {
    const isLatest = start();
    const read = await MessageManager.fetchThread(userId, partnerId, PAGE);
    if (!isLatest()) return;
    if (!read) return setState('error');
    const [oldest] = read;
    setRows((known) => {
      // Within the page that was read, what it lacks has been deleted meanwhile.
      const ids = new Set(read.map(({ id }) => id));
      const older = known.filter(
        ({ id, created_at }) => ids.has(id) || (!!oldest && created_at < oldest.created_at),
      );
      return mergeRows(older, read);
    });
    setHasOlder((before) => before || read.length === PAGE);
    setState('ready');
  };

  const loadOlder = async () => {
    const [oldest] = rows;
    if (!oldest || !hasOlder || isReadingOlder.current) return;
    isReadingOlder.current = true;
    const read = await MessageManager.fetchThread(userId, partnerId, PAGE, oldest);
    isReadingOlder.current = false;
    if (!read) return;
    merge(read);
    setHasOlder(read.length === PAGE);
  };

  // What came is read as soon as somebody looks at it.
  const isMarking = useRef(false);
  const markRead = async () => {
    const isNews = rows.some(({ sender_id, read_at }) => sender_id === partnerId && !read_at);
    if (!isNews || isMarking.current || !isConversationInFront(partnerId)) return;
    isMarking.current = true;
    const read_at = new Date().toISOString();
    const shown = rows.filter(({ sender_id, read_at: was }) => sender_id === partnerId && !was);
    if (await MessageManager.markRead(partnerId, userId)) merge(shown.map(({ id }) => ({ id, read_at })));
    isMarking.current = false;
  };
  const look = useEffectEvent(() => void markRead());
  useEffect(look, [rows]);
  useEffect(() => {
    const endDoors = openDoors.watch(() => look());
    const app = AppState.addEventListener('change', () => look());
    return () => {
      endDoors();
      app.remove();
    };
  }, []);

  const messages = useMemo(() => {
    const stored = new Set(rows.map(({ id }) => id));
    const waiting: ThreadMessage[] = unsent.filter(
      ({ id, recipient_id }) => recipient_id === partnerId && !stored.has(id),
    );
    return waiting.length ? [...rows, ...waiting] : rows;
  }, [rows, unsent, partnerId]);

  const request = answered ?? (requestOf(messages, userId) as RequestState);
  const own = messages.filter(({ sender_id }) => sender_id === userId).length;
  const isLocked = request === 'declined' || (request === 'pending' && own >= LINES_TO_A_STRANGER);
  // Stored, not only tapped: the road opens to nobody before.
  const isLinked = !answered && request === 'accepted';
  const typing = useTyping(userId, partnerId, isLinked, (message) => merge([message]));
  const writingStyles = useMemo(
    () => Object.fromEntries(people.map((one) => [one.id, one.writing_style ?? undefined])),
    [people],
  );

  const begin = useEffectEvent(async () => {
    void outbox.open(userId);
    void load();
    void readPeople([userId, partnerId]).then((read) => read && setPeople(read));
    void countCrossings(userId, partnerId).then((count) => count !== undefined && setCrossings(count ?? 0));
    const kept = await MessageManager.keptThread(userId, partnerId);
    if (kept?.length) setRows((known) => (known.length ? known : kept));
  });
  const hear = useEffectEvent((row: Pick<DirectMessage, 'id'> & Partial<DirectMessage>, isNew: boolean) => {
    if (!isNew) return merge([row]);
    if (!isOurs(row)) return;
    merge([row]);
    if (row.sender_id !== partnerId) return;
    typing.stopped();
    if (!isConversationInFront(partnerId)) return;
    haptics.light();
    SoundFX.play('messageReceived');
  });
  const renew = useEffectEvent(() => void load());
  const onStored = useEffectEvent((row: DirectMessage) => {
    if (!isOurs(row)) return;
    merge([row]);
    typing.copy(row);
  });
  useEffect(() => {
    void begin();
    const ends = [
      ownMessages.watch(userId, { onRow: (row, isNew) => hear(row, isNew), onReturn: () => renew() }),
      outbox.onStored((row) => onStored(row)),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, [userId, partnerId]);

  const post = (fields: Partial<Unsent>) => {
    if (!isLocked && request !== 'incoming_request')
      outbox.post({ sender_id: userId, recipient_id: partnerId, ...fields });
  };

  return {
    userId,
    partner: { username: '', avatar_url: null, ...given, ...people.find(({ id }) => id === partnerId) },
    state,
    writingStyles,
    messages,
    hasOlder,
    loadOlder: () => void loadOlder(),
    reload: () => {
      setState('loading');
      void load();
    },
    request,
    isLocked,
    isPartnerTyping: typing.isPartnerTyping,
    crossings,
    reportTyping: typing.report,
    send(text, { replyTo = null, id } = {}) {
      typing.report(false);
      post({ body: text, parent_id: replyTo, ...(id && { id }) });
    },
    attach(given) {
      if (given.kind === 'photo')
        post({ message_type: 'image', localUri: given.uri, mimeType: given.mimeType });
      else if (given.kind === 'event') post({ body: 'Check out this Yolv!', event_id: given.eventId });
      else if (given.kind === 'vibe_card') post({ message_type: 'vibe_card', body: given.text });
      else
        post({
          message_type: 'location',
          body: 'Shared location',
          latitude: given.latitude,
          longitude: given.longitude,
        });
    },
    retry: outbox.retry,
    takeBack(id) {
      const message = outbox.take(id);
      if (message?.body && message.message_type === 'text' && !message.event_id) onTakenBack(message);
    },
    async remove(id) {
      const removed = await MessageManager.deleteMessage(id, userId);
      if (removed) merge([{ id, deleted_at: new Date().toISOString() }]);
      else tell('Could not delete this message. Try again.', 'error');
      return removed;
    },
    async react(id, reaction) {
      const next = rows.find((row) => row.id === id)?.reaction === reaction ? null : reaction;
      const stored = await MessageManager.reactToMessage(id, next);
      if (stored) merge([{ id, reaction: next }]);
      else tell('Could not react. Try again.', 'error');
      return stored;
    },
    async accept() {
      setAnswered('accepted');
      if (!(await MessageManager.acceptRequest(partnerId, userId))) {
        setAnswered(null);
        return tell('Could not accept request. Try again.', 'error');
      }
      void RichHaptics.success();
      merge(
        rows
          .filter(({ sender_id }) => sender_id === partnerId)
          .map(({ id }) => ({ id, request_accepted: true })),
      );
      setAnswered(null);
      outbox.post({ sender_id: userId, recipient_id: partnerId, body: GREETING });
    },
    async decline() {
      setAnswered('declined');
      if (await BlockManager.block(userId, partnerId)) return onClose();
      setAnswered(null);
      tell('Could not block. Try again.', 'error');
    },
  };
}
