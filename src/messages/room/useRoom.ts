/*
 * Joins a room's stored lines, live lines, pinned line, writer cards and unsent lines into the
 * `Thread` that the message view shows. Lines that are read or heard become messages in `list`,
 * while their writers' cards are kept apart, so a name can arrive after its line. The thread is
 * put together from both on every render. The viewer's own lines come with an id of this room and
 * are moved to the account id `me`, which the names below rely on.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { tell } from '../../core/tell';
import { useUnsent } from '../../data/kit/outbox';
import { QueryCache } from '../../data/kit/queryCache';
import { usePages } from '../../data/kit/usePages';
import { useRead } from '../../data/kit/useRead';
import {
  type ChangedLine,
  ChatManager,
  type PinnedLine,
  type RoomCard,
  type StoredChatMessage,
} from '../../data/messages/chatManager';
import { useEventNews } from '../../eventkit/useEventNews';
import { useAuth } from '../../shell/session/useAuth';
import { newestFirst } from '../thread/newestFirst';
import { type Thread, type ThreadMessage, type Writer, withUnsent } from '../thread/thread';
import { lines } from './lines';
import { useWriters } from './useWriters';

const PAGE = 60;
const MOST_LETTERS = 500;
/** More than any screen has room for: a shorter list can't be scrolled to what is older. */
const FILLED = 30;

/**
 * The caller passes the sender, because `line.writer` is an id of the room and the viewer's own
 * lines have to stand under `me`.
 */
const asMessage = (line: StoredChatMessage, sender_id: string): ThreadMessage => ({
  id: line.id,
  sender_id,
  body: line.message,
  parent_id: line.reply_to,
  created_at: line.created_at,
  isPinned: line.pinned,
});

const asWriter = (card: RoomCard): Writer => ({
  name: card.username,
  avatar_url: card.avatar_url,
  isVerified: card.is_verified,
  isHost: card.is_host,
  isModerator: card.is_moderator,
  writingStyle: card.writing_style ?? undefined,
});

/**
 * Stands in for the banner while the pinned line is still `undefined`. Once that has been read,
 * `null` means nothing is pinned and this is no longer asked.
 */
function pinnedIn(rows: ThreadMessage[]): PinnedLine | null {
  const line = rows.find(({ isPinned }) => isPinned);
  return line ? { id: line.id, message: line.body ?? '' } : null;
}

/** The room of an event as a conversation: what everybody writes there, who they are, and how many are there. */
export function useRoom(eventId: string) {
  const { user, profile } = useAuth();
  const me = user?.id ?? null;
  const [people, setPeople] = useState(0);
  // Cards hold what this viewer may see, such as `is_mine` and `is_silenced`, so the cache keys
  // carry the viewer as well as the event.
  const subject = `${eventId} ${me}`;
  const unsent = useUnsent(lines, me).filter(({ room }) => room === eventId);

  // Lines name their writers by ids of this room, one's own too: they stand under one's own id here.
  const writers = useWriters(`room writers ${subject}`, eventId, (known) => {
    // A line can be heard before its writer's card is there and then stands under the room's id.
    // Once the card says `is_mine`, the rows already in the list move to `me`.
    const own = known.filter(({ profiles }) => profiles.is_mine).map(({ writer }) => writer);
    if (me && own.length)
      list.change((line) => (own.includes(line.sender_id) ? { ...line, sender_id: me } : line));
  });
  const list = usePages<ThreadMessage>(
    `room ${subject}`,
    async ({ size, after }) => {
      // A read without a result is passed on as it is, and no writers are learned from it.
      const read = await ChatManager.fetchMessages(eventId, size, after);
      if (read) writers.learn(read);
      return read?.map((line) => asMessage(line, me && line.profiles.is_mine ? me : line.writer));
    },
    {
      order: newestFirst,
      size: PAGE,
      // For who looks again without a signal.
      kept: {
        read: () => QueryCache.getStale<ThreadMessage[]>(`room ${subject}`),
        // Keeps the newest 60 rows at most, however far the viewer has scrolled back.
        save: (rows) => QueryCache.set(`room ${subject}`, rows.slice(0, PAGE)),
      },
    },
  );
  const pinned = useRead(`pinned ${eventId}`, () => ChatManager.readPinned(eventId));

  const hear = useEffectEvent((line: StoredChatMessage) => {
    // The viewer's first line may be heard before any card tells whose it is. Its id still being
    // in the outbox shows that it is their own.
    const isMine = writers.cards[line.writer]?.is_mine || lines.all().some(({ id }) => id === line.id);
    list.addNew(asMessage(line, me && isMine ? me : line.writer));
    if (!isMine) writers.ask(line.writer);
    if (line.pinned) pinned.reload();
  });
  // The change brings the new banner along, so the pinned line is read again just when `change`
  // returns something falsy.
  const hearChange = useEffectEvent(({ id, deleted, pinned: isPinned, banner }: ChangedLine) => {
    if (deleted) list.remove(id);
    else list.change((line) => (line.id === id ? { ...line, isPinned } : line));
    if (!pinned.change(() => banner)) pinned.reload();
  });
  const renew = useEffectEvent(() => {
    list.reload();
    pinned.reload();
  });
  // The outbox serves other rooms too, so lines stored for those are left out.
  const takeStored = useEffectEvent((line: StoredChatMessage, room: string) => {
    if (me && room === eventId) list.addNew(asMessage(line, me));
  });
  // The handlers are effect events and see the latest render, so the subscription is renewed just
  // when the event or the viewer changes.
  useEffect(() => {
    const ends = [
      ChatManager.subscribe(
        eventId,
        {
          onLine: (line) => hear(line),
          onChange: (change) => hearChange(change),
          onPeople: setPeople,
          onJoin: () => renew(),
        },
        !!me,
      ),
      lines.onStored((line, { room }) => takeStored(line, room)),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, [eventId, me]);
  // Somebody disappeared, came back or goes by another name.
  useEventNews(eventId, 'room', () => renew());

  // Whoever has blocked somebody who fills the room reads what others said before.
  const heard = list.rows.filter(({ sender_id }) => !writers.cards[sender_id]?.is_silenced).reverse();
  // With 60 lines read and 55 of them silenced, 5 remain. That is below 30, so the next page is
  // read without any scrolling.
  const isShort = list.hasMore && heard.length < FILLED;
  const readOn = useEffectEvent(() => list.more());
  useEffect(() => {
    // The row count is a dependency because a page full of silenced lines leaves `isShort` true,
    // and the effect would not run again for the page after it.
    if (isShort) readOn();
  }, [isShort, list.rows.length]);

  const names = Object.fromEntries(
    Object.entries(writers.cards).map(([id, card]) => [id, card && asWriter(card)]),
  );
  const own = profile?.username ?? 'You';
  // Own lines stand under `me`, while cards are stored under room ids, so the viewer's name comes
  // from the profile.
  if (me) names[me] = { name: own, avatar_url: profile?.avatar_url };

  const thread: Thread = {
    me,
    label: 'Messages of the room',
    isRoom: true,
    writers: names,
    state: list.state,
    messages: withUnsent<ThreadMessage>(heard, unsent),
    hasOlder: list.hasMore,
    loadOlder: list.more,
    reload: list.reload,
    input: { isOpen: !!me, hint: 'Say something...', most: MOST_LETTERS },
    send(body, { replyTo = null, id }) {
      if (me) lines.post(me, { room: eventId, sender_id: me, body, parent_id: replyTo, ...(id && { id }) });
    },
    retry: lines.retry,
    takeBack: lines.take,
  };

  return {
    thread,
    people,
    ownName: me ? own : undefined,
    /** Whose page can be opened; nobody's who hides. */
    personOf(writer: string) {
      // Also `undefined` while the writer's card has not arrived.
      const card = writers.cards[writer];
      return card?.identity_mode === 'public' ? card : undefined;
    },
    /** Until it is read, what is known. */
    banner: pinned.value === undefined ? pinnedIn(list.rows) : pinned.value,
    async remove(id: string) {
      // The line is hidden at once and the hiding is lifted at the end in both cases. On success
      // it has to leave the list before that, or it would show again for a moment.
      const putBack = list.hide(id);
      const isGone = await ChatManager.deleteMessage(id).then(
        () => true,
        () => false,
      );
      if (isGone) {
        list.remove(id);
        pinned.reload();
      } else tell('Could not delete this message. Try again.', 'error');
      putBack();
    },
    async pin(id: string, isPinned: boolean) {
      // The row changes after the server has agreed, so a failure leaves nothing to undo.
      try {
        await ChatManager.setPinned(id, isPinned);
        list.change((line) => (line.id === id ? { ...line, isPinned } : line));
        pinned.reload();
      } catch {
        tell(`Could not ${isPinned ? 'pin' : 'unpin'} this message. Try again.`, 'error');
      }
    },
  };
}
