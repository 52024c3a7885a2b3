/*
 * Joins stored pages, live messages and the user's unsent ones into a single thread for an event's
 * chat. Rows are kept newest first; for display they are filtered by blocked writers, reversed,
 * and followed by what the outbox still holds. Writer profiles are kept apart from the messages,
 * since live messages come without them, and both meet through sender_id. The user's own messages
 * must carry the user id there, whichever way they arrive. Pinned messages are read separately,
 * because the pinned one may be older than anything loaded.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { showToast } from '../../core/toast';
import { useUnsentEntries } from '../../data/kit/outbox';
import { QueryCache } from '../../data/kit/queryCache';
import { usePages } from '../../data/kit/usePages';
import { useRead } from '../../data/kit/useRead';
import {
  ChatManager,
  type ChatWriter,
  type MessageChange,
  type PinnedMessage,
  type StoredChatMessage,
} from '../../data/messages/chatManager';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { useAuth } from '../../shell/session/useAuth';
import { compareNewestFirst } from '../thread/compareNewestFirst';
import { appendUnsent, type MessageWriter, type Thread, type ThreadMessage } from '../thread/thread';
import { roomOutbox } from './roomOutbox';
import { useRoomWriters } from './useRoomWriters';

const PAGE_SIZE = 60;
const MAX_MESSAGE_LENGTH = 500;
/**
 * More messages than any screen can show. A shorter list can't be scrolled, so older ones would never load.
 */
const MIN_VISIBLE_MESSAGES = 30;

/**
 * The caller passes the sender because the stored writer id is wrong for the user's own messages.
 */
const toThreadMessage = (storedMessage: StoredChatMessage, sender_id: string): ThreadMessage => ({
  id: storedMessage.id,
  sender_id,
  body: storedMessage.message,
  parent_id: storedMessage.reply_to,
  created_at: storedMessage.created_at,
  isPinned: storedMessage.pinned,
});

const toWriter = (card: ChatWriter): MessageWriter => ({
  name: card.username,
  avatar_url: card.avatar_url,
  isVerified: card.is_verified,
  isHost: card.is_host,
  isModerator: card.is_moderator,
  writingStyle: card.writing_style ?? undefined,
});

/**
 * Rows are newest first, so the newest pinned message wins; null means that none of the loaded
 * ones is pinned.
 */
function findPinned(rows: ThreadMessage[]): PinnedMessage | null {
  const message = rows.find(({ isPinned }) => isPinned);
  return message ? { id: message.id, message: message.body ?? '' } : null;
}

/** Chat of an event: messages, writers and number of people. */
export function useChatRoom(eventId: string) {
  const { user, profile } = useAuth();
  const me = user?.id ?? null;
  const [people, setPeople] = useState(0);
  // Includes the user because stored rows depend on who reads: own messages are saved under the
  // user id.
  const subject = `${eventId} ${me}`;
  const unsent = useUnsentEntries(roomOutbox, me).filter(({ room }) => room === eventId);

  // The backend identifies writers by an id per room. Replace the user's own by their user id.
  const writers = useRoomWriters(`room writers ${subject}`, eventId, (writerProfiles) => {
    // Messages can be listed before the profile that marks them as the user's own arrives. They
    // are then moved to the user id here. The callback uses list, which is declared further down,
    // so it must not be called during this render.
    const ownName = writerProfiles.filter(({ profiles }) => profiles.is_mine).map(({ writer }) => writer);
    if (me && ownName.length)
      list.change((message) =>
        ownName.includes(message.sender_id) ? { ...message, sender_id: me } : message,
      );
  });
  const list = usePages<ThreadMessage>(
    `room ${subject}`,
    async ({ size, after }) => {
      const read = await ChatManager.fetchMessages(eventId, size, after);
      // Pages bring profiles along, which saves a separate request for these writers.
      if (read) writers.addProfiles(read);
      return read?.map((message) =>
        toThreadMessage(message, me && message.profiles.is_mine ? me : message.writer),
      );
    },
    {
      order: compareNewestFirst,
      size: PAGE_SIZE,
      // Shown offline.
      persisted: {
        read: () => QueryCache.getStale<ThreadMessage[]>(`room ${subject}`),
        // Only the newest page is saved, so scrolling far back doesn't enlarge the stored copy.
        save: (rows) => QueryCache.set(`room ${subject}`, rows.slice(0, PAGE_SIZE)),
      },
    },
  );
  const pinned = useRead(`pinned ${eventId}`, () => ChatManager.readPinned(eventId));

  const onMessage = useEffectEvent((message: StoredChatMessage) => {
    // A live message has no profile. Until the user's own writer card is known, a matching id in
    // the outbox shows that it is theirs.
    const isMine =
      writers.writerCards[message.writer]?.is_mine || roomOutbox.all().some(({ id }) => id === message.id);
    list.addNew(toThreadMessage(message, me && isMine ? me : message.writer));
    // Asks for the writer's profile, without which the message would have no name and a block
    // could not be applied.
    if (!isMine) writers.requestWriter(message.writer);
    if (message.pinned) pinned.reload();
  });
  const onMessageChange = useEffectEvent(({ id, deleted, pinned: isPinned, banner }: MessageChange) => {
    if (deleted) list.remove(id);
    else list.change((message) => (message.id === id ? { ...message, isPinned } : message));
    // The change already brings the new banner; the reload is for when it could not be put in
    // place.
    if (!pinned.change(() => banner)) pinned.reload();
  });
  const refetch = useEffectEvent(() => {
    list.reload();
    pinned.reload();
  });
  // The outbox serves the rooms of all events, so messages stored for another one are ignored.
  // Listing the stored message here keeps it visible once it leaves the unsent ones.
  const onSent = useEffectEvent((message: StoredChatMessage, room: string) => {
    if (me && room === eventId) list.addNew(toThreadMessage(message, me));
  });
  // Subscribes anew when the event or the user changes. The handlers are effect events, so they
  // see the latest render without being dependencies.
  useEffect(() => {
    const cleanups = [
      ChatManager.subscribe(
        eventId,
        {
          onMessage: (message) => onMessage(message),
          onChange: (change) => onMessageChange(change),
          onPeople: setPeople,
          // Loads again on joining, to pick up what was written while there was no subscription.
          onJoin: () => refetch(),
        },
        !!me,
      ),
      roomOutbox.onStored((message, { room }) => onSent(message, room)),
    ];
    return () => {
      for (const end of cleanups) end();
    };
  }, [eventId, me]);
  // Refetch when a writer enters or leaves ghost mode, or changes their name.
  useEventBroadcasts(eventId, 'room', () => refetch());

  // Leave out messages of blocked users, and load older ones if too few remain.
  const visibleMessages = list.rows
    .filter(({ sender_id }) => !writers.writerCards[sender_id]?.is_silenced)
    .reverse();
  // If 45 of the first 60 messages are from blocked users, 15 remain and another page is loaded.
  // It ends at 30 visible messages or when there are no older ones.
  const isShort = list.hasMore && visibleMessages.length < MIN_VISIBLE_MESSAGES;
  const loadMore = useEffectEvent(() => list.more());
  useEffect(() => {
    // The row count is needed as a dependency: isShort can stay true after a page, and the effect
    // would not run again without it.
    if (isShort) loadMore();
  }, [isShort, list.rows.length]);

  // A writer without a card yet keeps an empty entry instead of breaking toWriter.
  const names = Object.fromEntries(
    Object.entries(writers.writerCards).map(([id, card]) => [id, card && toWriter(card)]),
  );
  const ownName = profile?.username ?? 'You';
  // Own messages are listed under the user id, which no writer card uses, so this entry supplies
  // their name and picture.
  if (me) names[me] = { name: ownName, avatar_url: profile?.avatar_url };

  const thread: Thread = {
    me,
    label: 'Messages of the room',
    isRoom: true,
    writers: names,
    state: list.state,
    messages: appendUnsent<ThreadMessage>(visibleMessages, unsent),
    hasOlder: list.hasMore,
    loadOlder: list.more,
    reload: list.reload,
    input: { isOpen: !!me, placeholder: 'Say something...', maxLength: MAX_MESSAGE_LENGTH },
    send(body, { replyTo = null, id }) {
      // The id is left out unless given, so that no undefined value is passed to the outbox.
      if (me)
        roomOutbox.post(me, { room: eventId, sender_id: me, body, parent_id: replyTo, ...(id && { id }) });
    },
    retry: roomOutbox.retry,
    returnToDraft: roomOutbox.withdraw,
  };

  return {
    thread,
    people,
    ownName: me ? ownName : undefined,
    /** Returns the writer's profile if it can be opened; undefined for users in ghost mode. */
    personOf(writer: string) {
      // Anything but a public identity gives undefined, also a card that hasn't loaded.
      const card = writers.writerCards[writer];
      return card?.identity_mode === 'public' ? card : undefined;
    },
    /** Pinned message; taken from the loaded messages until the request has finished. */
    banner: pinned.value === undefined ? findPinned(list.rows) : pinned.value,
    async remove(id: string) {
      // Hides the message at once and keeps the function that undoes it.
      const showAgain = list.hide(id);
      const isGone = await ChatManager.deleteMessage(id).then(
        () => true,
        () => false,
      );
      if (isGone) {
        // Must come before showAgain, or the deleted message would appear again for a moment.
        // After a failure nothing is removed, and showAgain brings the message back.
        list.remove(id);
        pinned.reload();
      } else showToast('Could not delete this message. Try again.', 'error');
      showAgain();
    },
    async pin(id: string, isPinned: boolean) {
      try {
        // The list changes only after the server has accepted, so a failure leaves nothing to
        // undo.
        await ChatManager.setPinned(id, isPinned);
        list.change((message) => (message.id === id ? { ...message, isPinned } : message));
        pinned.reload();
      } catch {
        showToast(`Could not ${isPinned ? 'pin' : 'unpin'} this message. Try again.`, 'error');
      }
    },
  };
}
