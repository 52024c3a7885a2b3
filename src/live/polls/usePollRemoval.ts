import { useState } from 'react';
import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { type Poll, Polls } from '../../data/events/night/polls';
import { removeAsTeam } from '../../eventkit/contentMenu';
import { showConfirm } from '../../ui/overlay/prompts';

/**
 * Removes a poll immediately and restores it if deleting fails. The event's team can also delete guests'
 * polls about the programme.
 */
export function usePollRemoval(reload: () => void) {
  const [removedIds, setRemovedIds] = useState<readonly string[]>([]);
  const optimistic = useOptimisticWrite();
  const removePoll = (id: string) =>
    void optimistic({
      key: id,
      apply: () => setRemovedIds((now) => [...now, id]),
      write: () => Polls.remove(id),
      undo: () => setRemovedIds((now) => now.filter((removedId) => removedId !== id)),
      message: 'Could not delete this poll. Try again.',
    });
  return {
    isNotRemoved: ({ id }: { id: string }) => !removedIds.includes(id),

    async remove({ id, is_mine, on_programme }: Poll) {
      if (on_programme && !is_mine)
        return removeAsTeam({ kind: 'poll', id, remove: () => removePoll(id), onRemoved: reload });
      const isConfirmed = await showConfirm({
        title: 'Delete Poll',
        message: 'Remove this poll permanently?',
        action: 'Delete',
        danger: true,
      });
      if (isConfirmed) removePoll(id);
    },
  };
}
