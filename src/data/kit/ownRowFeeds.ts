import type { RowFeed } from '../../core/backend/useRowFeed';

/** What says that a person's own rows of a table have changed. Of deleted ones the table itself tells nobody whose they were. */
export const ownRowFeeds = (table: 'event_rsvps' | 'event_roles', userId: string | null): RowFeed[] => {
  const filter = `user_id=eq.${userId}`;
  return [
    { table, filter, event: 'INSERT' },
    { table, filter, event: 'UPDATE' },
    { table: 'own_removals', filter },
  ];
};
