import { useEffect, useEffectEvent, useState } from 'react';
import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { newId } from '../../core/text/ids';
import { MAX_LENGTHS } from '../../core/text/limits';
import { showToast } from '../../core/toast';
import { ReelsObservers } from '../../data/kit/observers';
import { NO_CONNECTION, useUnsentEntries } from '../../data/kit/outbox';
import { MessageManager } from '../../data/messages/messageManager';
import { blockPerson } from '../../data/people/blockOutbox';
import { haptics, RichHaptics } from '../../device/haptics';
import { SoundFX } from '../../device/soundFx';
import { closeConversation, type ScreenParams } from '../../shell/screens';
import { isViewingConversation } from '../../shell/visibleScreen';
import { SHARED_LOCATION_TEXT } from '../thread/message/SharedLocation';
import { appendUnsent, type Thread, type ThreadMessage } from '../thread/thread';
import { deleteMessage } from './deletionOutbox';
import type { DirectThread, RequestState } from './directThread';
import { messageOutbox, post } from './messageOutbox';
import { requestStateOf } from './requestStateOf';
import { useConversationPartner } from './useConversationPartner';
import { useMarkAsRead } from './useMarkAsRead';
import { useStoredMessages } from './useStoredMessages';
import { useTypingStatus } from './useTypingStatus';

/** So many lines a stranger may write before there is an answer; whoever has an open booking with them, more. */
const MAX_MESSAGES_BEFORE_REPLY = 3;
const WAITING_HINT = 'Waiting for them to accept...';
const GREETING_TEXT = "🔒 Locked in! Let's talk.";

// Here or on another device, at once or when the line is back.
ReelsObservers.subscribe('user_block_changed', ({ userId, isBlocked }) => {
  if (isBlocked) closeConversation(userId);
});

interface Options {
  userId: string;
  /** What the opener knew of them. */
  partner: ScreenParams['conversation']['partner'];
}

/** A star each way lets two people write without a request. */
const hasDirectRoom = (...pair: [string, string]) =>
  callRead('Conversation.room', () => {
    const [participant_1, participant_2] = pair.sort();
    return backendClient.from('dm_rooms').select('id').match({ participant_1, participant_2 }).maybeSingle();
  });

/** Whether one may write to the other, and why not. */
function inputStateOf(request: RequestState, lockedAfter: number | false, name: string): Thread['input'] {
  const maxLength = MAX_LENGTHS['messages.body'];
  if (request === 'declined')
    return {
      ...{ maxLength, isOpen: false, placeholder: WAITING_HINT },
      reason: { isError: true, icon: 'x-circle', text: 'Request declined — messaging blocked.' },
    };
  if (lockedAfter) {
    const text = `${lockedAfter} messages sent — waiting for @${name} to accept before you can send more.`;
    return { maxLength, isOpen: false, placeholder: WAITING_HINT, reason: { icon: 'lock', text } };
  }
  if (request === 'incoming_request') return { maxLength, isOpen: false, placeholder: 'Accept to reply...' };
  return { maxLength, isOpen: true, placeholder: 'Message...' };
}

/** One conversation: what is stored, live, and what is still on its way. */
export function useDirectThread({ userId, partner: initialPartner }: Options): DirectThread {
  const partnerId = initialPartner.id;
  const [pendingAnswer, setPendingAnswer] = useState<RequestState | null>(null);
  const [isMatch, setMatch] = useState(false);
  // Tapped twice, it stays one greeting.
  const [greetingId] = useState(newId);
  /** Lines that were taken back count too while nobody has answered. */
  const [deletedCount, setDeletedCount] = useState(0);
  const [messageLimit, setMessageLimit] = useState(MAX_MESSAGES_BEFORE_REPLY);
  const unsent = useUnsentEntries(messageOutbox, userId);

  const {
    rows,
    stored: storedMessages,
    hasOlder,
    state,
    lay,
    hide,
    addCopy,
    loadOlder,
    reload,
  } = useStoredMessages(userId, partnerId, {
    onArrival() {
      typing.stopped();
      if (!isViewingConversation(partnerId)) return;
      haptics.light();
      SoundFX.play('messageReceived');
    },
    onStored: (message) => typing.copy(message),
  });
  useMarkAsRead(userId, partnerId, storedMessages, state === 'ready', lay);

  const messages = appendUnsent<ThreadMessage>(
    rows,
    unsent.filter(({ recipient_id }) => recipient_id === partnerId),
  );

  const storedRequest = requestStateOf(rows, userId);
  // Nobody knows before the conversation was read whether a first line is a request; one that was refused asks nothing.
  const requestMessages = messages.filter(({ reason }) => !reason || reason === NO_CONNECTION);
  const isFirst = state === 'ready' && storedRequest === 'none' && requestMessages.length > 0;
  const request: RequestState = pendingAnswer ?? (isMatch ? 'accepted' : isFirst ? 'pending' : storedRequest);
  const isFull = request === 'pending' && requestMessages.length + deletedCount >= messageLimit;
  // Stored, not only tapped: the road opens to nobody before.
  const isLinked = !pendingAnswer && request === 'accepted';
  const { partner, writingStyle, silences, crossings } = useConversationPartner(userId, initialPartner);
  const typing = useTypingStatus(userId, partnerId, isLinked, silences, addCopy);
  const name = partner.username || 'Raroz';
  const input = inputStateOf(request, isFull && messageLimit, name);

  const fetchMessageLimit = useEffectEvent(async () => {
    if (storedRequest !== 'none' && storedRequest !== 'pending') return;
    const maxMessages = await MessageManager.linesBeforeAnswer(partnerId);
    if (maxMessages) setMessageLimit(maxMessages);
  });
  const fetchRequestState = useEffectEvent(async () => {
    if (!rows.length) setMatch(!!(await hasDirectRoom(userId, partnerId)));
    else if (storedRequest === 'pending' && messages === rows) {
      const sentCount = await MessageManager.countLines(userId, partnerId);
      if (sentCount) setDeletedCount(sentCount - rows.length);
    }
  });
  useEffect(() => {
    if (state === 'ready') void fetchRequestState();
  }, [state]);
  // Once more when it matters: at a gate the first answer may get lost.
  useEffect(() => {
    if (state === 'ready') void fetchMessageLimit();
  }, [state, isFull]);

  const write = (fields: Parameters<typeof post>[2]) => {
    if (input.isOpen) post(userId, partnerId, fields);
  };

  return {
    me: userId,
    partner,
    label: `Messages with ${name}`,
    writers: {
      [userId]: { name: 'You', writingStyle: writingStyle(userId) },
      [partnerId]: { name, writingStyle: writingStyle(partnerId) },
    },
    state,
    messages,
    hasOlder,
    loadOlder,
    reload,
    request,
    input,
    isStranger: request !== 'accepted',
    typing: typing.isPartnerTyping ? name : undefined,
    crossings,
    reportTyping: typing.report,
    send(text, { replyTo = null, id }) {
      typing.report(false);
      write({ body: text, parent_id: replyTo, ...(id && { id }) });
    },
    attach(initialPartner) {
      if (initialPartner.kind === 'photo')
        write({
          message_type: 'image',
          photo: { uri: initialPartner.uri, mimeType: initialPartner.mimeType },
        });
      else if (initialPartner.kind === 'event')
        write({ body: 'Check out this Yolv!', event_id: initialPartner.eventId });
      else if (initialPartner.kind === 'vibe_card')
        write({ message_type: 'vibe_card', body: initialPartner.text });
      else
        write({
          message_type: 'location',
          body: initialPartner.doubt ? `My location, ${initialPartner.doubt}` : SHARED_LOCATION_TEXT,
          latitude: initialPartner.latitude,
          longitude: initialPartner.longitude,
        });
    },
    retry: messageOutbox.retry,
    takeBack: messageOutbox.take,
    async remove(id) {
      const showAgain = hide(id);
      setDeletedCount((count) => count + 1);
      const removed = await deleteMessage(userId, id);
      if (removed) lay([{ id, deleted_at: new Date().toISOString() }]);
      else setDeletedCount((count) => count - 1);
      showAgain();
      return removed;
    },
    async react(id, reaction) {
      const before = rows.find((row) => row.id === id)?.reaction;
      const next = before === reaction ? null : reaction;
      const isStored = await MessageManager.reactToMessage(id, next);
      // Another device may have been quicker than this answer.
      if (isStored) lay([{ id, reaction: next }], (row) => row.reaction === before);
      else showToast('Could not react. Try again.', 'error');
      return isStored;
    },
    async accept() {
      setPendingAnswer('accepted');
      const accepted = await MessageManager.acceptRequest(partnerId, userId);
      if (accepted) lay(rows.map(({ id }) => ({ id, request_accepted: true, is_request: false })));
      setPendingAnswer(null);
      if (!accepted) return showToast('Could not accept request. Try again.', 'error');
      void RichHaptics.success();
      post(userId, partnerId, { id: greetingId, body: GREETING_TEXT });
    },
    async decline() {
      setPendingAnswer('declined');
      if (!(await blockPerson(userId, partnerId, partner.username))) setPendingAnswer(null);
    },
  };
}
