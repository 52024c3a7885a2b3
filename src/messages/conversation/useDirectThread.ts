/*
 * Joins stored, live and unsent messages of two people into one conversation and offers the
 * actions of its screen. The request state is derived from the stored rows, then overridden by an
 * answer under way, a match or a first message still unsent. That state decides whether the input
 * is open and whether the typing channel is linked. Text and attachments go through `write` into
 * the outbox, while deletions, reactions and acceptance wait for their result and are then laid
 * over the rows with `applyChanges`.
 */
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
import { closeConversation, type Person, type ScreenParams } from '../../shell/screens';
import { isViewingConversation } from '../../shell/visibleScreen';
import { SHARED_LOCATION_TEXT } from '../thread/message/SharedLocation';
import { appendUnsent, type Thread, type ThreadMessage } from '../thread/thread';
import { deleteMessage } from './deletionOutbox';
import type { DirectThread, RequestState } from './directThread';
import { messageOutbox, queueMessage } from './messageOutbox';
import { requestStateOf } from './requestStateOf';
import { useConversationPartner } from './useConversationPartner';
import { useMarkAsRead } from './useMarkAsRead';
import { useStoredMessages } from './useStoredMessages';
import { useTypingStatus } from './useTypingStatus';

/** Messages allowed before the other user accepts; the backend allows more with an open booking. */
const MAX_MESSAGES_BEFORE_REPLY = 3;
const WAITING_HINT = 'Waiting for them to accept...';
const GREETING_TEXT = "🔒 Locked in! Let's talk.";

// Close the conversation after a block, also one made on another device.
ReelsObservers.subscribe('user_block_changed', ({ userId, isBlocked }) => {
  if (isBlocked) closeConversation(userId);
});

interface Options {
  userId: string;
  /** Partner data that the calling screen already has. */
  partner: ScreenParams['conversation']['partner'];
}

/**
 * Returns whether the two users have a room. A mutual star creates it and allows messages without a request.
 */
const hasDirectRoom = (...pair: [string, string]) =>
  callRead('Conversation.hasDirectRoom', () => {
    // Sorting makes the lookup the same for both users: ('b', 'a') and ('a', 'b') both ask for
    // participant_1 'a'. It finds only rooms whose participants are stored in this order.
    const [participant_1, participant_2] = pair.sort();
    return backendClient.from('dm_rooms').select('id').match({ participant_1, participant_2 }).maybeSingle();
  });

const DELETED_ACCOUNT_NOTICE = {
  icon: 'user-x',
  text: 'This account was deleted. Its messages stay until they are 30 days old. Hold one to report it.',
};

/** Returns whether the user can write, with the input's placeholder and the reason if it is disabled. */
function inputStateOf(
  request: RequestState,
  lockedAfter: number | false,
  { username, is_deleted }: Person,
): Thread['input'] {
  const maxLength = MAX_LENGTHS['messages.body'];
  const name = username || 'Raroz';
  // The order of the checks matters: a deleted account closes the input whatever the request
  // state, and only what passes every check may write.
  if (is_deleted)
    return {
      maxLength,
      isOpen: false,
      placeholder: 'You can no longer reply',
      reason: DELETED_ACCOUNT_NOTICE,
    };
  if (request === 'declined')
    return {
      ...{ maxLength, isOpen: false, placeholder: WAITING_HINT },
      reason: { isError: true, icon: 'x-circle', text: 'Request declined — messaging blocked.' },
    };
  // Either false or the limit itself, which the text then shows as the number of messages sent.
  if (lockedAfter) {
    const text = `${lockedAfter} messages sent — waiting for @${name} to accept before you can send more.`;
    return { maxLength, isOpen: false, placeholder: WAITING_HINT, reason: { icon: 'lock', text } };
  }
  if (request === 'incoming_request') return { maxLength, isOpen: false, placeholder: 'Accept to reply...' };
  return { maxLength, isOpen: true, placeholder: 'Message...' };
}

/** Combines stored, live and unsent messages of one conversation. */
export function useDirectThread({ userId, partner: initialPartner }: Options): DirectThread {
  const partnerId = initialPartner.id;
  // Set while an answer is on its way to the backend, and stronger than every other source of the
  // state. Null means that the stored rows decide again.
  const [pendingAnswer, setPendingAnswer] = useState<RequestState | null>(null);
  const [isMatch, setMatch] = useState(false);
  // One id per conversation, so that a double tap sends a single greeting.
  const [greetingId] = useState(newId);
  /** Deleted messages count towards the limit until the other user accepts. */
  const [deletedCount, setDeletedCount] = useState(0);
  const [messageLimit, setMessageLimit] = useState(MAX_MESSAGES_BEFORE_REPLY);
  const unsent = useUnsentEntries(messageOutbox, userId);

  const { rows, storedMessages, hasOlder, state, applyChanges, hide, addCopy, loadOlder, reload } =
    useStoredMessages(userId, partnerId, {
      // `typing` is declared further down, so these callbacks may run only after this render has
      // got there, never while `useStoredMessages` itself is being called.
      onArrival() {
        typing.stopped();
        if (!isViewingConversation(partnerId)) return;
        haptics.light();
        SoundFX.play('messageReceived');
      },
      onStored: (message) => typing.copy(message),
    });
  useMarkAsRead(userId, partnerId, storedMessages, state === 'ready', applyChanges);

  const messages = appendUnsent<ThreadMessage>(
    rows,
    unsent.filter(({ recipient_id }) => recipient_id === partnerId),
  );

  // Taken from `rows` and not from `messages`: an unsent reply must not make an incoming request
  // look accepted.
  const storedRequest = requestStateOf(rows, userId);
  // The first message may be a request, which is only known after loading. Rejected messages don't count.
  const requestMessages = messages.filter(({ reason }) => !reason || reason === NO_CONNECTION);
  // Before loading is done, an empty list says nothing about earlier messages. Afterwards, a first
  // message that is still queued turns 'none' into 'pending', so it counts towards the limit at
  // once.
  const isFirst = state === 'ready' && storedRequest === 'none' && requestMessages.length > 0;
  const request: RequestState = pendingAnswer ?? (isMatch ? 'accepted' : isFirst ? 'pending' : storedRequest);
  // With a limit of 3, two messages shown and one deleted close the input, as 2 + 1 >= 3.
  const isFull = request === 'pending' && requestMessages.length + deletedCount >= messageLimit;
  // Open the realtime channel only after the acceptance is stored, not on tap.
  const isLinked = !pendingAnswer && request === 'accepted';
  const { partner, writingStyle, silentOfflineCount, crossings } = useConversationPartner(
    userId,
    initialPartner,
  );
  const typing = useTypingStatus(userId, partnerId, isLinked, silentOfflineCount, addCopy);
  const name = partner.username || 'Raroz';
  const input = inputStateOf(request, isFull && messageLimit, partner);

  // As an effect event it sees the current `storedRequest` and partner without making them
  // dependencies of the effect that calls it.
  const fetchMessageLimit = useEffectEvent(async () => {
    if (storedRequest !== 'none' && storedRequest !== 'pending') return;
    const maxMessages = await MessageManager.readMaxBeforeReply(partnerId);
    // A failed read or a zero keeps the limit that was set before.
    if (maxMessages) setMessageLimit(maxMessages);
  });
  const fetchRequestState = useEffectEvent(async () => {
    // Without rows, only a room can tell that the two may already write freely.
    if (!rows.length) setMatch(!!(await hasDirectRoom(userId, partnerId)));
    else if (storedRequest === 'pending' && messages === rows) {
      // In this state all rows are the user's own, so the difference is what was deleted: 3
      // counted and 2 loaded give 1. Comparing `messages` with `rows` by identity relies on
      // `appendUnsent` returning the same array when it has nothing to add.
      const sentCount = await MessageManager.countMessages(userId, partnerId);
      if (sentCount) setDeletedCount(sentCount - rows.length);
    }
  });
  useEffect(() => {
    if (state === 'ready') void fetchRequestState();
  }, [state]);
  // Fetch the limit again once it is reached: the first request may have failed.
  useEffect(() => {
    if (state === 'ready') void fetchMessageLimit();
  }, [state, isFull]);

  const write = (fields: Parameters<typeof queueMessage>[2]) => {
    // Texts and attachments both pass here, so a closed input stops either without a word.
    if (input.isOpen) queueMessage(userId, partnerId, fields);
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
      // Ends the typing report before the message is queued.
      typing.report(false);
      write({ body: text, parent_id: replyTo, ...(id && { id }) });
    },
    attach(attachment) {
      if (attachment.kind === 'photo')
        write({
          message_type: 'image',
          photo: { uri: attachment.uri, mimeType: attachment.mimeType },
        });
      else if (attachment.kind === 'event')
        write({ body: 'Check out this Yolv!', event_id: attachment.eventId });
      else if (attachment.kind === 'vibe_card') write({ message_type: 'vibe_card', body: attachment.text });
      else
        write({
          message_type: 'location',
          body: attachment.doubt ? `My location, ${attachment.doubt}` : SHARED_LOCATION_TEXT,
          latitude: attachment.latitude,
          longitude: attachment.longitude,
        });
    },
    retry: messageOutbox.retry,
    returnToDraft: messageOutbox.withdraw,
    // Hides the message at once and counts it as deleted, so that the limit doesn't open up in the
    // meantime. On success the row is marked deleted before the hiding ends, or it would show up
    // again. On failure the count goes back and the message returns.
    async remove(id) {
      const showAgain = hide(id);
      setDeletedCount((count) => count + 1);
      const removed = await deleteMessage(userId, id);
      if (removed) applyChanges([{ id, deleted_at: new Date().toISOString() }]);
      else setDeletedCount((count) => count - 1);
      showAgain();
      return removed;
    },
    async react(id, reaction) {
      const before = rows.find((row) => row.id === id)?.reaction;
      // Choosing the reaction that is already there clears it; another one replaces it.
      const next = before === reaction ? null : reaction;
      const isStored = await MessageManager.reactToMessage(id, next);
      // Another device may have changed the reaction first.
      if (isStored) applyChanges([{ id, reaction: next }], (row) => row.reaction === before);
      else showToast('Could not react. Try again.', 'error');
      return isStored;
    },
    async accept() {
      setPendingAnswer('accepted');
      const accepted = await MessageManager.acceptRequest(partnerId, userId);
      // Marks the rows before `pendingAnswer` is cleared. Otherwise the state would fall back to
      // 'incoming_request' although the acceptance is stored.
      if (accepted) applyChanges(rows.map(({ id }) => ({ id, request_accepted: true, is_request: false })));
      // Cleared after a failure too, which brings the request back as the rows have it.
      setPendingAnswer(null);
      if (!accepted) return showToast('Could not accept request. Try again.', 'error');
      void RichHaptics.success();
      // Goes straight to the outbox, because `write` would drop it: this call still holds the
      // input from before the acceptance, when it was closed.
      queueMessage(userId, partnerId, { id: greetingId, body: GREETING_TEXT });
    },
    async decline() {
      setPendingAnswer('declined');
      // After a successful block 'declined' stays set, since `requestStateOf` never returns it and
      // the rows alone would show the request again.
      if (!(await blockPerson(userId, partnerId, partner.username))) setPendingAnswer(null);
    },
  };
}
