import { useState } from 'react';
import { tell } from '../../core/tell';
import { filterByViewerAge } from '../../data/events/contentRating';
import { type Echo, Echoes, type EchoOrder } from '../../data/events/night/echoes';
import { useToggles } from '../../data/kit/useToggles';
import { ownCard } from '../../data/people/personCard';
import { loadViewerAge } from '../../data/people/viewerAge';
import { useEventNews } from '../../eventkit/useEventNews';
import { useAuth } from '../../shell/session/useAuth';
import { keepPlaces, threadsOf } from './threads';
import { useWriting } from './useWriting';

const STEP = 30;

/**
 * What is said about an event, with what the viewer adds to it. All that is shown is read as one and not by `usePages`:
 * each like may move an echo, and each brings along what it answers.
 */
export function useEchoes(eventId: string, userId: string | null) {
  const { profile } = useAuth();
  const [order, setOrder] = useState<EchoOrder>('top');
  const [most, setMost] = useState(STEP);
  const [shown, setShown] = useState<{ read?: object; order: EchoOrder; ids: string[] }>({ order, ids: [] });

  const list = useToggles({
    subject: `${eventId} ${userId}`,
    part: `${order} ${most}`,
    async read() {
      const [rows, age] = await Promise.all([Echoes.fetch(eventId, order, most), loadViewerAge(userId)]);
      if (!rows) return;
      // One's own words are never kept from oneself.
      const fitting = new Set(filterByViewerAge(rows, age));
      const echoes = rows.filter((echo) => fitting.has(echo) || echo.profiles?.is_mine);
      return {
        order,
        echoes,
        hasMore: rows.length >= most,
        counts: Object.fromEntries(echoes.map(({ id, likes }) => [id, likes])),
        mine: echoes.filter(({ is_liked }) => is_liked).map(({ id }) => id),
      };
    },
    write: Echoes.like,
  });
  useEventNews(eventId, 'echoes', list.reload);
  useEventNews(
    eventId,
    'likes',
    list.reload,
    (likes, isNext) => isNext && list.take((known) => ({ ...known, counts: { ...known.counts, ...likes } })),
  );

  const { value } = list;
  if (value && value !== shown.read) {
    const ids = value.echoes.map(({ id }) => id);
    const isSame = shown.order === value.order;
    setShown({
      read: value,
      order: value.order,
      ids: isSame ? keepPlaces(shown.ids, ids, value.order === 'new') : ids,
    });
  }

  const writing = useWriting({
    draft: userId && `draft:echo:${eventId}:${userId}`,
    async send({ id, text, to }) {
      if (!userId) return false;
      setShown((now) => ({ ...now, ids: keepPlaces(now.ids, [id], now.order === 'new') }));
      const { isStored, reason } = await Echoes.post({
        id,
        event_id: eventId,
        user_id: userId,
        body: text,
        parent_id: to?.id ?? null,
      });
      if (!isStored)
        tell(reason ? `Couldn't post: ${reason}` : "Couldn't post your comment — try again.", 'error');
      return isStored;
    },
  });

  const stored = value?.echoes ?? [];
  const own = writing.written
    .filter(({ id }) => !stored.some((echo) => echo.id === id))
    .map(
      ({ id, text, to, created_at }): Echo => ({
        id,
        body: text,
        parent_id: to?.id ?? null,
        created_at,
        likes: 0,
        is_liked: false,
        profiles: ownCard(userId ?? '', profile),
      }),
    );
  const place = new Map(shown.ids.map((id, at) => [id, at]));
  const echoes = [...own, ...stored].sort((a, b) => (place.get(a.id) ?? -1) - (place.get(b.id) ?? -1));

  return {
    list,
    writing,
    threads: threadsOf(echoes),
    total: echoes.length,
    /** Nothing further is to be read: then the event's own number, which counts hidden ones too, says nothing more. */
    isWhole: !!value && !value.hasMore,
    /** As it stands on the screen: another one is there once it was read. */
    order,
    hasFailed: list.state === 'error' && value?.order !== order,
    sort(next: EchoOrder) {
      setOrder(next);
      if (next !== order) return;
      // Once more: everything takes the place that it has by now.
      setShown((now) => ({ ...now, ids: [] }));
      list.reload();
    },
    showMore: value?.hasMore ? () => setMost(most + STEP) : undefined,
  };
}
