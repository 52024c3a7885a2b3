import { backendClient } from '../../../core/backend/backendClient';
import { callRead, isDuplicateId } from '../../../core/backend/requests';
import { queryKey } from '../../kit/cacheKeys';
import { eventTable, storedOrThrow } from '../../kit/eventTable';
import { dedupe } from '../../kit/queryCache';
import type { Row } from '../../records';
import type { RowChanges } from '../eventBroadcasts';

/** What an organiser says, newest first; equal requests at the same time are one. */
const readUpdates = (eventId: string) =>
  dedupe(queryKey('updates', eventId), () =>
    callRead('EventUpdates.read', () => backendClient.rpc('updates_at', { p_event_id: eventId })),
  ) as Promise<EventUpdate[] | undefined>;

/** Nobody reads who of the team said it, unless they may know. */
export interface EventUpdate
  extends Pick<Row<'event_updates'>, 'id' | 'message' | 'update_type' | 'created_at'> {
  /** What is told to all pages doesn't say whose it is. */
  is_mine?: boolean;
  profiles: { username: string | null } | null;
}

/** The updates with those that were told, or taken back, since. */
export const mergeUpdates = (updates: EventUpdate[], changed: RowChanges<EventUpdate>) =>
  [
    ...updates.filter(({ id }) => !(id in changed)),
    ...Object.values(changed).filter((update) => update !== null),
  ].sort((a, b) => b.created_at.localeCompare(a.created_at));

interface NewUpdate {
  /** Made on the device, so that sending it again stores it once. */
  id: string;
  event_id: string;
  author_id: string;
  message: string;
  update_type: string;
}

const { update, delete: remove } = eventTable('event_updates', [['created_at']], { columns: 'id' });

/** What the event's team tells everybody: its page and the team's own panel read and write it here. */
export const EventUpdates = {
  read: (eventId: string): Promise<EventUpdate[] | undefined> => readUpdates(eventId),

  /** Raises words for the user, or none. */
  async post(fields: NewUpdate): Promise<void> {
    const response = await backendClient.from('event_updates').insert(fields);
    // An earlier try arrived and its answer got lost.
    if (!isDuplicateId(response.error)) await storedOrThrow('event_updates.post', Promise.resolve(response));
  },

  pin: (id: string) => update(id, { is_pinned: true }),
  unpin: (id: string) => update(id, { is_pinned: false }),
  delete: remove,
};
