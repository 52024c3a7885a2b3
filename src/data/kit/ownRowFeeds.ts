import type { RowSubscription } from '../../core/backend/useRowChanges';

/** What says that a person's own rows of a table have changed. Of deleted ones the table itself tells nobody whose they were. */
export const ownRowFeeds = (
  table: 'event_rsvps' | 'event_roles',
  userId: string | null,
): RowSubscription[] => {
  const filter = `user_id=eq.${userId}`;
  return [
    { table, filter, event: 'INSERT' },
    { table, filter, event: 'UPDATE' },
    { table: 'own_removals', filter },
  ];
};
