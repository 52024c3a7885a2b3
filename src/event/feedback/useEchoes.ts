import { useState } from 'react';
import { showToast } from '../../core/toast';
import { filterByViewerAge } from '../../data/events/contentRating';
import { type Echo, Echoes, type EchoOrder } from '../../data/events/night/echoes';
import { useToggles } from '../../data/kit/useToggles';
import { ownPersonCard } from '../../data/people/personCard';
import { loadViewerAge } from '../../data/people/viewerAge';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { useAuth } from '../../shell/session/useAuth';
import { buildEchoThreads, withStableOrder } from './echoThreads';
import { useCommentDraft } from './useCommentDraft';

const ECHOES_PER_STEP = 30;

/**
 * Returns the echoes of an event, including the user's unsent ones. Reads all visible echoes in one request
 * instead of pages, because each like can change their order.
 */
export function useEchoes(eventId: string, userId: string | null) {
  const { profile } = useAuth();
  const [order, setOrder] = useState<EchoOrder>('top');
  const [limit, setLimit] = useState(ECHOES_PER_STEP);
  const [displayed, setDisplayed] = useState<{ read?: object; order: EchoOrder; ids: string[] }>({
    order,
    ids: [],
  });

  const list = useToggles({
    subject: `${eventId} ${userId}`,
    refetchKey: `${order} ${limit}`,
    async read() {
      const [rows, age] = await Promise.all([Echoes.fetch(eventId, order, limit), loadViewerAge(userId)]);
      if (!rows) return;
      // The age filter never hides the user's own echoes.
      const allowedEchoes = new Set(filterByViewerAge(rows, age));
      const echoes = rows.filter((echo) => allowedEchoes.has(echo) || echo.profiles?.is_mine);
      return {
        order,
        echoes,
        hasMore: rows.length >= limit,
        counts: Object.fromEntries(echoes.map(({ id, likes }) => [id, likes])),
        mine: echoes.filter(({ is_liked }) => is_liked).map(({ id }) => id),
      };
    },
    write: Echoes.like,
  });
  useEventBroadcasts(eventId, 'echoes', list.reload);
  useEventBroadcasts(
    eventId,
    'likes',
    list.reload,
    (likes, isNext) =>
      isNext && list.applyUpdate((current) => ({ ...current, counts: { ...current.counts, ...likes } })),
  );

  const { value } = list;
  if (value && value !== displayed.read) {
    const ids = value.echoes.map(({ id }) => id);
    const isSameOrder = displayed.order === value.order;
    setDisplayed({
      read: value,
      order: value.order,
      ids: isSameOrder ? withStableOrder(displayed.ids, ids, value.order === 'new') : ids,
    });
  }

  const commentDraft = useCommentDraft({
    draft: userId && `draft:echo:${eventId}:${userId}`,
    async send({ id, text, to }) {
      if (!userId) return false;
      setDisplayed((now) => ({ ...now, ids: withStableOrder(now.ids, [id], now.order === 'new') }));
      const { isStored, reason } = await Echoes.post({
        id,
        event_id: eventId,
        user_id: userId,
        body: text,
        parent_id: to?.id ?? null,
      });
      if (!isStored)
        showToast(reason ? `Couldn't post: ${reason}` : "Couldn't post your comment — try again.", 'error');
      return isStored;
    },
  });

  const storedEchoes = value?.echoes ?? [];
  const unsentEchoes = commentDraft.written
    .filter(({ id }) => !storedEchoes.some((echo) => echo.id === id))
    .map(
      ({ id, text, to, created_at }): Echo => ({
        id,
        body: text,
        parent_id: to?.id ?? null,
        created_at,
        likes: 0,
        is_liked: false,
        profiles: ownPersonCard(userId ?? '', profile),
      }),
    );
  const positionById = new Map(displayed.ids.map((id, index) => [id, index]));
  const echoes = [...unsentEchoes, ...storedEchoes].sort(
    (a, b) => (positionById.get(a.id) ?? -1) - (positionById.get(b.id) ?? -1),
  );

  return {
    list,
    commentDraft,
    threads: buildEchoThreads(echoes),
    total: echoes.length,
    /**
     * True if all echoes are loaded. Their number is then more accurate than the event's count, which
     * includes echoes that the viewer can't see.
     */
    isWhole: !!value && !value.hasMore,
    /** Sort order of the displayed list. A newly selected order applies once it has loaded. */
    order,
    hasFailed: list.state === 'error' && value?.order !== order,
    sort(next: EchoOrder) {
      setOrder(next);
      if (next !== order) return;
      // Tapping the same order again sorts the list by the current counts.
      setDisplayed((now) => ({ ...now, ids: [] }));
      list.reload();
    },
    showMore: value?.hasMore ? () => setLimit(limit + ECHOES_PER_STEP) : undefined,
  };
}
