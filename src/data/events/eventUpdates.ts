import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { keyOf } from '../kit/cacheKeys';
import { dedupe } from '../kit/queryCache';
import type { ChangedRows } from './eventNews';

/** What an organiser says, newest first; equal requests at the same time are one. */
const readUpdates = (eventId: string) =>
  dedupe(keyOf('updates', eventId), () =>
    callRead('EventUpdates.read', () =>
      backendClient
        .from('event_updates')
        .select('id, author_id, message, update_type, created_at, profiles(username)')
        .eq('event_id', eventId)
        .order('created_at', { ascending: false })
        .limit(20),
    ),
  );

type Read = NonNullable<Awaited<ReturnType<typeof readUpdates>>>[number];
/** What is told to all pages doesn't say whose it is. */
export type EventUpdate = Omit<Read, 'author_id'> & Partial<Pick<Read, 'author_id'>>;

/** The updates with those that were told, or taken back, since. */
export const withChanged = (known: EventUpdate[], changed: ChangedRows<EventUpdate>) =>
  [
    ...known.filter(({ id }) => !(id in changed)),
    ...Object.values(changed).filter((one) => one !== null),
  ].sort((a, b) => b.created_at.localeCompare(a.created_at));

interface NewUpdate {
  /** Made on the device, so that sending it again stores it once. */
  id: string;
  event_id: string;
  author_id: string;
  message: string;
  update_type: string;
}

export const EventUpdates = {
  read: (eventId: string): Promise<EventUpdate[] | undefined> => readUpdates(eventId),

  post: (update: NewUpdate): Promise<boolean> =>
    callWrite('EventUpdates.post', [() => backendClient.from('event_updates').insert(update)], {
      newId: update.id,
      attemptsPerTier: 2,
      baseMs: 400,
    }),
};
