import type { RowSubscription } from '../../core/backend/useRowChanges';

/**
 * Returns the subscriptions for a user's own rows. DELETE events contain only the primary key, so deletions
 * arrive through `own_removals`.
 */
export const ownRowSubscriptions = (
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
