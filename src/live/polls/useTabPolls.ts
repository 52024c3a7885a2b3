import { useState } from 'react';
import { useOptimistic } from '../../core/hooks/useOptimistic';
import { tell } from '../../core/tell';
import { Polls, pollsWith } from '../../data/events/polls';
import { refusalText } from '../../data/kit/refusal';
import { useRead } from '../../data/kit/useRead';
import { useEventNews } from '../../eventkit/useEventNews';
import { confirm } from '../../ui/overlay/ask';

/** The event's polls on their tab, the newest first. Each takes one vote of a person. */
export function useTabPolls(eventId: string, userId: string | null) {
  const { state, value, reload, change } = useRead(`${eventId} ${userId}`, () => Polls.at(eventId));
  const [removed, setRemoved] = useState<readonly string[]>([]);
  const optimistic = useOptimistic();
  useEventNews(eventId, 'polls', reload, (changed, isNext) => {
    const isKnown = isNext && !!value && !!pollsWith(value, changed);
    return isKnown && change((known) => pollsWith(known, changed) ?? known);
  });

  return {
    state,
    reload,
    polls: Object.values(value ?? {}).filter(({ id }) => !removed.includes(id)),

    async cast(pollId: string, picks: number[]) {
      try {
        const vote_counts = await Polls.cast(pollId, userId ?? '', picks);
        change((known) => ({ ...known, [pollId]: { ...known[pollId], picks, vote_counts } }));
      } catch (error) {
        tell(`Vote failed. ${refusalText(error) ?? 'Try again.'}`, 'error');
      }
      // Where an answer was lost the vote may stand after all.
      reload();
    },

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
