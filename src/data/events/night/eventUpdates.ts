import { backendClient } from '../../../core/backend/backendClient';
import { callRead, isDuplicateId } from '../../../core/backend/requests';
import { queryKey } from '../../kit/cacheKeys';
import { eventTable, storedOrThrow } from '../../kit/eventTable';
import { dedupe } from '../../kit/queryCache';
import type { Row } from '../../records';
import type { RowChanges } from '../eventBroadcasts';

/** Reads the updates, newest first. Simultaneous calls share one request. */
const readUpdates = (eventId: string) =>
  dedupe(queryKey('updates', eventId), () =>
    callRead('EventUpdates.read', () => backendClient.rpc('updates_at', { p_event_id: eventId })),
  ) as Promise<EventUpdate[] | undefined>;

/** An announcement of the event's team. The author's name is included only if the viewer may see it. */
export interface EventUpdate
  extends Pick<Row<'event_updates'>, 'id' | 'message' | 'update_type' | 'created_at'> {
  /** Missing in broadcasts, which are the same for all viewers. */
  is_mine?: boolean;
  profiles: { username: string | null } | null;
}

/** Merges changed and deleted updates into the list. */
export const mergeUpdates = (updates: EventUpdate[], changed: RowChanges<EventUpdate>) =>
  [
    ...updates.filter(({ id }) => !(id in changed)),
    ...Object.values(changed).filter((update) => update !== null),
  ].sort((a, b) => b.created_at.localeCompare(a.created_at));

interface NewUpdate {
  /** Generated on the device, so that a retry doesn't create a duplicate. */
  id: string;
  event_id: string;
  author_id: string;
  message: string;
  update_type: string;
}

const { update, delete: remove } = eventTable('event_updates', [['created_at']], { columns: 'id' });

/** Announcements of the event's team, for the event page and the team's panel. */
export const EventUpdates = {
  read: (eventId: string): Promise<EventUpdate[] | undefined> => readUpdates(eventId),

  /** Posts an update. Throws an error with a message for the user, which may be empty. */
  async post(fields: NewUpdate): Promise<void> {
    const response = await backendClient.from('event_updates').insert(fields);
    // A duplicate ID means that an earlier attempt was stored and its response lost.
    if (!isDuplicateId(response.error)) await storedOrThrow('event_updates.post', Promise.resolve(response));
  },

  pin: (id: string) => update(id, { is_pinned: true }),
  unpin: (id: string) => update(id, { is_pinned: false }),
  delete: remove,
};
