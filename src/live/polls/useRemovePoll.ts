import { useState } from 'react';
import { useOptimistic } from '../../core/hooks/useOptimistic';
import { type Poll, Polls } from '../../data/events/night/polls';
import { removeForTeam } from '../../eventkit/writtenMenu';
import { confirm } from '../../ui/overlay/ask';

/** Takes a poll away at once, and brings it back if it could not be deleted. On the programme anybody asks, so the team may end that. */
export function useRemovePoll(reload: () => void) {
  const [removed, setRemoved] = useState<readonly string[]>([]);
  const optimistic = useOptimistic();
  const take = (id: string) =>
    void optimistic({
      key: id,
      apply: () => setRemoved((now) => [...now, id]),
      write: () => Polls.remove(id),
      undo: () => setRemoved((now) => now.filter((one) => one !== id)),
      message: 'Could not delete this poll. Try again.',
    });
  return {
    isThere: ({ id }: { id: string }) => !removed.includes(id),

    async remove({ id, is_mine, on_programme }: Poll) {
      if (on_programme && !is_mine)
        return removeForTeam({ kind: 'poll', id, remove: () => take(id), onGone: reload });
      const isSure = await confirm({
        title: 'Delete Poll',
        message: 'Remove this poll permanently?',
        action: 'Delete',
        danger: true,
      });
      if (isSure) take(id);
    },
  };
}
