/*
 * Reads the blocked people and passes them to the shared people sheet, where each row ends in an
 * unblock button instead of a score.
 */
import { useRead } from '../../data/kit/useRead';
import { BlockManager } from '../../data/people/blockManager';
import type { ScreenProps } from '../../shell/screens';
import { EmptyState } from '../../ui/EmptyState';
import { PeopleSheet } from './PeopleSheet';
import { UnblockButton } from './UnblockButton';
import { useBlockChanges } from './useBlockChanges';

/** People whom the user has blocked, with an unblock button. */
export default function BlockedPeopleSheet({ onClose }: ScreenProps<'blockedPeople'>) {
  const { state, value, reload } = useRead('blocked', BlockManager.getBlockedPeople);
  // Nothing here removes a row itself; an unblocked person disappears once the reloaded list
  // arrives.
  useBlockChanges(reload);
  return (
    <PeopleSheet
      title="Blocked people"
      people={value}
      state={state}
      empty={<EmptyState icon="slash" title="Nobody is blocked" message="People you block appear here." />}
      onRetry={reload}
      end={({ id, username }) => <UnblockButton userId={id} name={username} />}
      onClose={onClose}
    />
  );
}
