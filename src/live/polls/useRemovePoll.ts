import { useState } from 'react';
import { useOptimistic } from '../../core/hooks/useOptimistic';
import { Polls } from '../../data/events/polls';
import { confirm } from '../../ui/overlay/ask';

/** Takes a poll away at once, and brings it back if it could not be deleted. */
export function useRemovePoll() {
  const [removed, setRemoved] = useState<readonly string[]>([]);
  const optimistic = useOptimistic();
  return {
    isThere: ({ id }: { id: string }) => !removed.includes(id),

    async remove(pollId: string) {
      const isSure = await confirm({
        title: 'Delete Poll',
        message: 'Remove this poll permanently?',
        action: 'Delete',
        danger: true,
      });
      if (!isSure) return;
      void optimistic({
        key: pollId,
        apply: () => setRemoved((now) => [...now, pollId]),
        write: () => Polls.remove(pollId),
        undo: () => setRemoved((now) => now.filter((id) => id !== pollId)),
        message: 'Could not delete this poll. Try again.',
      });
    },
  };
}
