import { useEffect, useEffectEvent } from 'react';
import { forgetWithPerson } from '../../core/store/personal';
import { storage } from '../../core/store/storage';
import type { Event } from '../../data/records';

const KEY = '@zuzez_feed_cache_v2';
const FRESH_MS = 10 * 60_000;
const KEPT = 20;
const PAUSE_MS = 1000;

forgetWithPerson(() => void storage.remove(KEY));

interface Stored {
  data: Event[];
  ts: number;
  /** Whose list it is; null for a guest's. */
  userId?: string | null;
}

/** The list as the feed last showed it to this person; null when it is older than ten minutes. */
async function readKept(userId: string | null): Promise<Event[] | null> {
  const stored = await storage.getJson<Stored>(KEY);
  const isOwn = (stored?.userId ?? null) === userId;
  if (!stored || !isOwn || !Array.isArray(stored.data) || !stored.data.length) return null;
  return Date.now() - stored.ts < FRESH_MS ? stored.data : null;
}

interface LastVisitOptions {
  userId: string | null;
  isReady: boolean;
  /** The list that the feed opens with, as it stands now; null while another one is shown, or none was read. */
  events: Event[] | null;
  onFound: (events: Event[]) => void;
}

/** Keeps the opening list for the next visit, and tells the one of the last: it holds what this person may see. */
export function useLastVisit({ userId, isReady, events, onFound }: LastVisitOptions) {
  'use no memo'; // as in `useFeedPages`
  const find = useEffectEvent(async () => {
    const found = await readKept(userId);
    if (found) onFound(found);
  });
  useEffect(() => {
    if (isReady) void find();
  }, [isReady, userId]);

  useEffect(() => {
    if (!events?.length) return;
    const stored: Stored = { data: events.slice(0, KEPT), ts: Date.now(), userId };
    const timer = setTimeout(() => void storage.setJson(KEY, stored), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [events, userId]);
}
